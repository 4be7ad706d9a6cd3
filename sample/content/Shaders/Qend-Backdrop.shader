{"name": "Qend/Backdrop", "program": "backdrop", "blend": "Alpha", "writesDepth": false, "queue": 3000,
 "properties": {"_Color": "#FFFFFF", "_blurTexture": "texture"}}
