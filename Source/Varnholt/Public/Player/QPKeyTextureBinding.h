#pragma once

#include "GameplayTagContainer.h"
#include "InputCoreTypes.h"
#include "Layout/Margin.h"
#include "QPKeyTextureBinding.generated.h"

class UTexture2D;

/** Icons that hints show for a key. */
USTRUCT(BlueprintType)
struct FQPKeyTextureBinding
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FKey Key;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UTexture2D> TexturePrimary;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UTexture2D> TextureSecondary;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FMargin InternalPaddingPrimary;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FMargin InternalPaddingSecondary;
};

/** Icons that represent a gameplay tag in input hints. */
USTRUCT(BlueprintType)
struct FQPTagTextureBinding
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FGameplayTag Tag;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UTexture2D> TexturePrimary;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UTexture2D> TextureSecondary;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FMargin InternalPaddingPrimary;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FMargin InternalPaddingSecondary;
};
