{"name": "RapnoMobile/CharacterAlpha", "program": "lit", "blend": "Alpha", "writesDepth": false, "queue": 3000,
 "properties": {"_Color": "#FFFFFF", "_MainTex": "texture", "_BodyAlpha": 1}}
