#pragma once

#include "Fonts/SlateFontInfo.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "Widgets/DeclarativeSyntaxSupport.h"

class APlayerController;
struct FCompassEntry;

/** Draws the marks where AQPHUD has placed them. Names stand centred below their icons, so it has to know how wide they are. */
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
