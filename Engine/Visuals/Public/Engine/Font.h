#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "Font.generated.h"

class UTexture2D;

/** Where one character stands on a font's pages, in texels. */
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
	/** Characters lie on the font's own pages. */
	Offline,
	/** They are drawn from outlines when they are needed. */
	Runtime
};

/** Pictures of characters. */
UCLASS()
class ENGINE_API UFont : public UObject
{
	GENERATED_BODY()

public:
	/** The place of a character in the table; a font without a map of its own takes characters as they are. */
	uint16 RemapChar(TCHAR character) const;
	/** Of the tallest one. */
	float GetMaxCharHeight() const;

	UPROPERTY()
	EFontCacheType FontCacheType = EFontCacheType::Offline;
	UPROPERTY()
	TArray<FFontCharacter> Characters;
	/** Pages. A page may be missing. */
	UPROPERTY()
	TArray<TObjectPtr<UTexture2D>> Textures;
	/** Between two characters. */
	UPROPERTY()
	int32 Kerning = 0;
	/** Character codes to places in the table; what is not in it has place 0. Empty = no map. */
	UPROPERTY()
	TMap<uint16, uint16> CharRemap;
};
