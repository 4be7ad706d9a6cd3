{"name": "AutoMaterial/Stone", "program": "stone", "blend": "Opaque", "queue": 2000,
 "properties": {"_Color": "#FFFFFF", "_MainTex": "texture"}}
