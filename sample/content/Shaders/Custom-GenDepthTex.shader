{"name": "Custom/GenDepthTex", "program": "unlit", "blend": "Opaque", "queue": 2000,
 "properties": {"_Color": "#FFFFFF", "_MainTex": "texture"}}
