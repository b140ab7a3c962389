#include "Engine/Font.h"

#include "Engine/Engine.h"

uint16 UFont::RemapChar(TCHAR character) const
{
	if (CharRemap.IsEmpty())
	{
		return uint16(character);
	}
	const uint16* const place = CharRemap.Find(uint16(character));
	return place ? *place : 0;
}

float UFont::GetMaxCharHeight() const
{
	int32 height = 0;
	for (const FFontCharacter& character : Characters)
	{
		height = FMath::Max(height, character.VSize);
	}
	return float(height);
}

namespace
{
	/** Creates a font in which all characters have the same size, in pixels. */
	UFont* MakePlainFont(int32 width, int32 height)
	{
		UFont* const font = NewObject<UFont>();
		font->AddToRoot();
		font->Characters.SetNum(256);
		for (FFontCharacter& character : font->Characters)
		{
			character.USize = width;
			character.VSize = height;
		}
		return font;
	}
}

UFont* UEngine::GetSmallFont()
{
	static UFont* const font = MakePlainFont(7, 14);
	return font;
}

UFont* UEngine::GetTinyFont()
{
	static UFont* const font = MakePlainFont(5, 10);
	return font;
}
