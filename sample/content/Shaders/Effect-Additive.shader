{"name": "Effect/Additive", "program": "effect", "blend": "Additive", "writesDepth": false, "bothSides": true, "queue": 3000,
 "properties": {"_Color": "#FFFFFF", "_MainTex": "texture", "_MaskTex": "texture", "_UVTile": [0, 0, 1, 1], "_UVParam": [0, 0, 1, 1], "_Rotate": 0,
                "_MaskUVParam": [0, 0, 1, 1], "_MaskRotate": 0, "_Brightness": 1, "_Area": [-1e9, -1e9, 1e9, 1e9]}}
