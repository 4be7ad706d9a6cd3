{"name": "Custom/BlendColor", "program": "tint", "queue": 4000,
 "properties": {"_MainTex": "texture", "_BlendColor": "#FFFFFF"}}
