{"name": "Qend/ShowThrough", "program": "show through", "queue": 4000,
 "properties": {"_MainTex": "texture", "_ColorTex": "texture", "_BlendColor": "#00FFFF"}}
