#pragma once

#include "Fonts/SlateFontInfo.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "Widgets/DeclarativeSyntaxSupport.h"

class APlayerController;
struct FCompassEntry;

/** Draws the icons and names at the positions from AQPHUD. Measures the names, because they are centered below the icons. */
class SCompassWidget : public SWidget
{
	SLATE_BEGIN_ARGS(SCompassWidget) {}
	SLATE_ARGUMENT(TWeakObjectPtr<APlayerController>, Player)
	SLATE_ARGUMENT(FSlateFontInfo, Font)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments);

protected:
	void Tick(const FGeometry& geometry, const double currentTime, const float deltaTime) override;

private:
	void UpdateEntryTextMetrics(FCompassEntry& entry) const;

	TWeakObjectPtr<APlayerController> Player;
	FSlateFontInfo Font;
};
