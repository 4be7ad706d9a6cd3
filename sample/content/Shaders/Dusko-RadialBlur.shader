{"name": "Dusko/RadialBlur", "program": "radial blur", "blend": "Opaque", "writesDepth": false, "queue": 4000,
 "properties": {"_MainTex": "texture", "_BlurStrength": 2.2, "_BlurWidth": 1, "_Center": [0.5, 0.5, 0, 0]}}
