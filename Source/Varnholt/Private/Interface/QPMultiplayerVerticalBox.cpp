#include "Interface/QPMultiplayerVerticalBox.h"

#include "Components/VerticalBoxSlot.h"
#include "Widgets/SBoxPanel.h"

static bool IsBefore(const UQPWidgetMultiplayer& a, const UQPWidgetMultiplayer& b)
{
	if (a.mIsPlayingQuellmoor != b.mIsPlayingQuellmoor)
	{
		return a.mIsPlayingQuellmoor;
	}
	if (a.mIsOnline != b.mIsOnline)
	{
		return a.mIsOnline;
	}
	return a.mTitle.Compare(b.mTitle, ESearchCase::IgnoreCase) < 0;
}

void UQPMultiplayerVerticalBox::Sort()
{
	if (!IsValid(this) || !MyVerticalBox)
	{
		return;
	}
	TArray<UPanelSlot*> places;
	TArray<UQPWidgetMultiplayer*> rows;
	for (UPanelSlot* const place : Slots)
	{
		UQPWidgetMultiplayer* const row = Cast<UQPWidgetMultiplayer>(place->Content.Get());
		if (IsValid(row))
		{
			places.Add(place);
			rows.Add(row);
		}
	}
	rows.Sort([](const UQPWidgetMultiplayer& a, const UQPWidgetMultiplayer& b) { return IsBefore(a, b); });

	// Moves only the widgets, so that the slots keep their layout. `kept` prevents the Slate widgets from being destroyed meanwhile.
	TArray<TSharedRef<SWidget>> kept;
	for (UPanelSlot* const place : Slots)
	{
		if (place->Content)
		{
			kept.Add(place->Content->TakeWidget());
		}
	}
	MyVerticalBox->ClearChildren();
	for (int32 index = 0; index < places.Num(); ++index)
	{
		places[index]->Content = rows[index];
		rows[index]->Slot = places[index];
	}
	AddAllSlots();
}
