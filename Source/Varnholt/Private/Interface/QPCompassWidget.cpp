#include "Interface/QPCompassWidget.h"

#include "Fonts/FontMeasure.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPHUD.h"
#include "Interface/SCompassWidget.h"

TSharedRef<SWidget> UQPCompassWidget::RebuildWidget()
{
	return SNew(SCompassWidget).Player(GetOwningPlayer()).Font(mFont);
}

void SCompassWidget::Construct(const FArguments& arguments)
{
	Player = arguments._Player;
	Font = arguments._Font;
	SetCanTick(true);
}

void SCompassWidget::Tick(const FGeometry& geometry, const double currentTime, const float deltaTime)
{
	AQPHUD* const hud = Player.IsValid() ? Player->GetHUD<AQPHUD>() : nullptr;
	if (!hud)
	{
		return;
	}
	for (FCompassEntry& entry : hud->GetCompassEntries())
	{
		if (entry.bShouldShowName && !entry.bTextMetricsValid)
		{
			UpdateEntryTextMetrics(entry);
		}
	}
}

void SCompassWidget::UpdateEntryTextMetrics(FCompassEntry& entry) const
{
	entry.TextSize = FVector2f(FSlateFontMeasure().Measure(entry.Text, Font));
	entry.bTextMetricsValid = true;
}
