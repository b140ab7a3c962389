#pragma once

#include "Styling/SlateColor.h"
#include "UObject/Object.h"
#include "UObject/ObjectPtr.h"
#include "SlateBrush.generated.h"

UENUM(BlueprintType)
namespace ESlateBrushDrawType
{
	enum Type : int
	{
		NoDrawType,
		Box,
		Border,
		Image
	};
}

/** Fills an area with an image or material and a color. */
USTRUCT(BlueprintType)
struct FSlateBrush
{
	GENERATED_BODY()

	void SetImageSize(const FVector2D& size) { ImageSize = size; }
	UObject* GetResourceObject() const { return ResourceObject; }
	void SetResourceObject(UObject* object) { ResourceObject = object; }
	bool operator==(const FSlateBrush&) const = default;

	UPROPERTY(EditAnywhere)
	TEnumAsByte<ESlateBrushDrawType::Type> DrawAs = ESlateBrushDrawType::Image;
	UPROPERTY(EditAnywhere)
	FVector2D ImageSize = FVector2D(32., 32.);
	UPROPERTY(EditAnywhere)
	FSlateColor TintColor;

private:
	/** Texture or material of the brush. Null if the brush has only a color. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UObject> ResourceObject;
};
