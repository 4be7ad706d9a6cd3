{"name": "RapnoMobile/CharacterColor", "program": "lit", "blend": "Opaque", "queue": 2000,
 "properties": {"_Color": "#FFFFFF", "_MainTex": "texture"}}
