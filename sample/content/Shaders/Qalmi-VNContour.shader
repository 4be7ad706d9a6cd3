{"name": "Qalmi/VNContour", "program": "lit", "blend": "Opaque", "queue": 2000,
 "properties": {"_Color": "#FFFFFF", "_MainTex": "texture"}}
