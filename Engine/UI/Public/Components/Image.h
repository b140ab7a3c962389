#pragma once

#include "Components/Widget.h"
#include "Styling/SlateBrush.h"
#include "Image.generated.h"

class UMaterialInterface;
class UTexture2D;

UCLASS()
class ENGINE_API UImage : public UWidget
{
	GENERATED_BODY()

public:
	UFUNCTION(BlueprintCallable)
	void SetBrush(const FSlateBrush& InBrush) { Brush = InBrush; }
	const FSlateBrush& GetBrush() const { return Brush; }
	UFUNCTION(BlueprintCallable)
	void SetBrushFromTexture(UTexture2D* Texture, bool bMatchSize = false);
	UFUNCTION(BlueprintCallable)
	void SetBrushFromMaterial(UMaterialInterface* Material);

protected:
	TSharedRef<SWidget> RebuildWidget() override;

private:
	UPROPERTY(EditAnywhere)
	FSlateBrush Brush;
};
