{"name": "Qend/MobileBlur", "program": "copy", "queue": 4000,
 "passes": ["copy", "soften upwards", "soften sideways", "soften upwards", "soften sideways"],
 "properties": {"_MainTex": "texture", "_Parameter": [0, 0, 0, 0]}}
