#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "Font.generated.h"

class UTexture2D;

/** Position of a character on a font's textures, in texels. */
USTRUCT()
struct FFontCharacter
{
	GENERATED_BODY()

	UPROPERTY()
	int32 StartU = 0;
	UPROPERTY()
	int32 StartV = 0;
	UPROPERTY()
	int32 USize = 0;
	UPROPERTY()
	int32 VSize = 0;
	UPROPERTY()
	uint8 TextureIndex = 0;
	UPROPERTY()
	int32 VerticalOffset = 0;
};

UENUM()
enum class EFontCacheType : uint8
{
	/** Characters are stored in the font's textures. */
	Offline,
	/** Characters are drawn from outlines when they are needed. */
	Runtime
};

UCLASS()
class ENGINE_API UFont : public UObject
{
	GENERATED_BODY()

public:
	/** Returns the index of a character in Characters. Without a CharRemap, this is the character code. */
	uint16 RemapChar(TCHAR character) const;
	/** Returns the height of the tallest character. */
	float GetMaxCharHeight() const;

	UPROPERTY()
	EFontCacheType FontCacheType = EFontCacheType::Offline;
	UPROPERTY()
	TArray<FFontCharacter> Characters;
	/** Textures with the characters. May contain nulls. */
	UPROPERTY()
	TArray<TObjectPtr<UTexture2D>> Textures;
	/** Space between two characters. */
	UPROPERTY()
	int32 Kerning = 0;
	/** Maps character codes to indices in Characters. Codes that are not listed use index 0. Empty means no mapping. */
	UPROPERTY()
	TMap<uint16, uint16> CharRemap;
};
