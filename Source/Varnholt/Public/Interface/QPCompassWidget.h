#pragma once

#include "Components/Widget.h"
#include "Fonts/SlateFontInfo.h"
#include "QPCompassWidget.generated.h"

/** Draws the compass strip with the entries from AQPHUD::GetCompassEntries. */
UCLASS()
class VARNHOLT_API UQPCompassWidget : public UWidget
{
	GENERATED_BODY()
protected:
	TSharedRef<SWidget> RebuildWidget() override;

private:
	UPROPERTY(EditAnywhere)
	FSlateFontInfo mFont;
};
