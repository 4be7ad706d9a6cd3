{"name": "Qend/Distort", "program": "bend", "queue": 4000,
 "properties": {"_MainTex": "texture", "_DistortTex": "texture"}}
