{"name": "Qend/MotionBlur", "program": "trail", "blend": "Alpha", "queue": 4000,
 "properties": {"_MainTex": "texture", "_AccumOrig": 1}}
