#pragma once

#include "Components/Widget.h"
#include "Fonts/SlateFontInfo.h"
#include "QPCompassWidget.generated.h"

/** The strip with the marks of its player's compass (AQPHUD::GetCompassEntries). */
UCLASS()
class VARNHOLT_API UQPCompassWidget : public UWidget
{
	GENERATED_BODY()
protected:
	TSharedRef<SWidget> RebuildWidget() override;

private:
	/** Of the names. */
	UPROPERTY(EditAnywhere)
	FSlateFontInfo mFont;
};
