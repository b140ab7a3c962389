#pragma once

#include "Components/PrimitiveComponent.h"
#include "Internationalization/Text.h"
#include "TextRenderComponent.generated.h"

class UFont;

UENUM()
enum EHorizTextAligment : int
{
	EHTA_Left,
	EHTA_Center,
	EHTA_Right
};

UENUM()
enum EVerticalTextAligment : int
{
	EVRTA_TextTop,
	EVRTA_TextCenter,
	EVRTA_TextBottom,
	EVRTA_QuadTop
};

UCLASS()
class ENGINE_API UTextRenderComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	void SetText(const FText& text);
	void SetTextMaterial(UMaterialInterface* material);
	void SetFont(UFont* font);
	void SetHorizontalAlignment(EHorizTextAligment alignment);
	void SetWorldSize(float size);

	int32 GetNumMaterials() const override { return 1; }
	UMaterialInterface* GetMaterial(int32 slot) const override { return slot == 0 ? TextMaterial.Get() : nullptr; }
	void SetMaterial(int32 slot, UMaterialInterface* material) override;

	UPROPERTY()
	FText Text;
	UPROPERTY()
	TObjectPtr<UMaterialInterface> TextMaterial;
	UPROPERTY()
	TObjectPtr<UFont> Font;
	UPROPERTY()
	TEnumAsByte<EHorizTextAligment> HorizontalAlignment = EHTA_Left;
	UPROPERTY()
	TEnumAsByte<EVerticalTextAligment> VerticalAlignment = EVRTA_TextBottom;
	UPROPERTY()
	FColor TextRenderColor = FColor::White;
	UPROPERTY()
	float XScale = 1.f;
	UPROPERTY()
	float YScale = 1.f;
	/** Height of a text line, in cm. */
	UPROPERTY()
	float WorldSize = 26.f;
	/** 1 divided by the height of a character in the font. */
	UPROPERTY()
	float InvDefaultSize = 1.f / 26.f;
	UPROPERTY()
	float HorizSpacingAdjust = 0.f;
	UPROPERTY()
	float VertSpacingAdjust = 0.f;
	/** True if the text is drawn normally in view modes that replace the materials of all other objects. */
	UPROPERTY()
	uint8 bAlwaysRenderAsText : 1 = false;

private:
	template <typename T, typename Value>
	void Change(T& member, const Value& value);
};
