{"name": "World/ClearIce", "program": "lit", "blend": "Alpha", "writesDepth": true, "queue": 2500,
 "properties": {"_Color": "#FFFFFF", "_MainTex": "texture"}}
