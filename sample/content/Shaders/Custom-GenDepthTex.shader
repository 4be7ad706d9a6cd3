{"name": "Custom/GenDepthTex", "program": "depth", "queue": 4000, "properties": {"_MainTex": "texture"}}
