#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "Font.generated.h"

class UTexture2D;

/** Rectangle in a font's texture that contains a character, in texels. */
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
	/** All characters are stored in textures of the font. */
	Offline,
	/** Characters are drawn from their outlines when a text needs them. */
	Runtime
};

UCLASS()
class ENGINE_API UFont : public UObject
{
	GENERATED_BODY()

public:
	/** Returns the index in Characters at which a character is stored. If CharRemap is empty, this is the character code. */
	uint16 RemapChar(TCHAR character) const;
	/** Returns the height of the tallest character, in texels. */
	float GetMaxCharHeight() const;

	UPROPERTY()
	EFontCacheType FontCacheType = EFontCacheType::Offline;
	UPROPERTY()
	TArray<FFontCharacter> Characters;
	/** Entries may be null. */
	UPROPERTY()
	TArray<TObjectPtr<UTexture2D>> Textures;
	/** Additional space between two characters, in texels. */
	UPROPERTY()
	int32 Kerning = 0;
	/** Maps character codes to indices in Characters. Missing codes show character 0. If empty, the codes are the indices. */
	UPROPERTY()
	TMap<uint16, uint16> CharRemap;
};
