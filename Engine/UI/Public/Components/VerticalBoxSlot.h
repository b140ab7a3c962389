#pragma once

#include "Components/PanelSlot.h"
#include "Components/SlateWrapperTypes.h"
#include "Layout/Margin.h"
#include "Types/SlateEnums.h"
#include "VerticalBoxSlot.generated.h"

class SVerticalBox;

/** A slot of a vertical box. The settings are kept when its content changes. */
UCLASS()
class ENGINE_API UVerticalBoxSlot : public UPanelSlot
{
	GENERATED_BODY()

public:
	/** Adds a slot with these settings to the Slate widget of the box. */
	void BuildSlot(TSharedRef<SVerticalBox> box);

	UPROPERTY(EditAnywhere)
	FMargin Padding;
	UPROPERTY(EditAnywhere)
	FSlateChildSize Size = ESlateSizeRule::Automatic;
	UPROPERTY(EditAnywhere)
	TEnumAsByte<EHorizontalAlignment> HorizontalAlignment = HAlign_Fill;
	UPROPERTY(EditAnywhere)
	TEnumAsByte<EVerticalAlignment> VerticalAlignment = VAlign_Fill;
};
