{"name": "Qend/Picture", "program": "picture", "blend": "Alpha", "writesDepth": false, "queue": 3000,
 "properties": {"_Color": "#FFFFFF", "_MainTex": "texture"}}
