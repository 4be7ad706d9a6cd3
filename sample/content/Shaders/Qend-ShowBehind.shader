{"name": "Qend/ShowBehind", "program": "show behind", "queue": 4000,
 "properties": {"_MainTex": "texture", "_ColorTex": "texture", "_MainDepthTex": "texture", "_BlendColor": "#00FFFF"}}
