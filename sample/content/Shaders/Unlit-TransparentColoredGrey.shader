{"name": "Unlit/Transparent Colored Grey", "program": "grey", "blend": "Alpha", "writesDepth": false, "queue": 3000,
 "properties": {"_Color": "#FFFFFF", "_MainTex": "texture"}}
