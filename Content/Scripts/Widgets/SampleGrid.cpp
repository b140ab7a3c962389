#include "SampleGrid.h"

#include "Blueprint/WidgetTree.h"
#include "Components/Button.h"
#include "Components/PanelWidget.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Interface/QPComboBoxSearch.h"
#include "Interface/QPGridNavigationHelper.h"
#include "Interface/QPManufacturingButton.h"
#include "SampleTextLine.h"
#include "Widgets/SWidget.h"

static void PutAt(UWidget* widget, int32 column, int32 row)
{
	const FVector2D size(200., 30.);
	const FVector2D gap(10., 10.);
	const FGeometry place = FGeometry::MakeRoot(size, FSlateRenderTransform((size + gap) * FVector2D(column, row)));
	if (const TSharedPtr<SWidget> shown = widget ? widget->GetCachedWidget() : nullptr)
	{
		shown->SetGeometry(place, place);
	}
}

void LayOutWindow(const UUserWidget& window)
{
	TArray<UWidget*> cells;
	const UPanelWidget* entry = nullptr;
	int32 row = -1;
	int32 column = 0;
	window.WidgetTree->ForEachWidget(
		[&](UWidget* part)
		{
			if (!part->IsA<UButton>() && !part->IsA<UQPComboBoxSearch>() && !part->IsA<UQPManufacturingButton>() &&
				!part->IsA<USampleTextLine>())
			{
				return;
			}
			const bool isBesideTheLast = entry && entry == part->GetParent() && entry != window.GetRootWidget();
			entry = part->GetParent();
			column = isBesideTheLast ? column + 1 : 0;
			row += !isBesideTheLast;
			PutAt(part, column, row);
			// Some widgets pass the focus on to a widget inside them.
			PutAt(UQPBlueprintFunctionLibrary::FindWidgetToFocus(part, EQPFocusReason::Navigation), column, row);
			cells.Add(part);
		});
	if (UQPGridNavigationHelper* const grid = Cast<UQPGridNavigationHelper>(window.GetWidgetFromName(TEXT("Navigation"))))
	{
		grid->SetupNavigation(cells);
	}
}
