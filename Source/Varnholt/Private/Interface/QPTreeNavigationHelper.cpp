#include "Interface/QPTreeNavigationHelper.h"

#include "Framework/Application/SlateApplication.h"
#include "HAL/IConsoleManager.h"
#include "QPNavigationRules.h"
#include "Widgets/SWidget.h"

static TAutoConsoleVariable<float> ClosenessFactor(TEXT("UI.TreeNavigationClosenessFactor"), 1.5f,
	TEXT("A value that determines which tree node gets focus on D-Pad navigation in the MAM research trees. Larger values give "
		 "closeness more influence over direction angle. Should be larger than 1. Good range: 1.3 - 1.7"));

void UQPTreeNavigationHelper::SetupNavigation(const TArray<UWidget*>& widgets)
{
	TreeWidgets = TArray<TWeakObjectPtr<UWidget>>(widgets);
	SetNavigationRules(this, widgets);
}

static FVector2D GetCenter(const FGeometry& geometry)
{
	return geometry.LocalToAbsolute(geometry.GetLocalSize() * 0.5);
}

UWidget* UQPTreeNavigationHelper::DoNavigation(EUINavigation NavigationDirection)
{
	const TSharedPtr<SWidget> focused = FSlateApplication::Get().GetUserFocusedWidget(0);
	if (!focused)
	{
		return nullptr;
	}
	const FVector2D ahead = NavigationDirection == EUINavigation::Left    ? FVector2D(-1., 0.)
							: NavigationDirection == EUINavigation::Right ? FVector2D(1., 0.)
							: NavigationDirection == EUINavigation::Up    ? FVector2D(0., -1.)
							: NavigationDirection == EUINavigation::Down  ? FVector2D(0., 1.)
																		  : FVector2D::ZeroVector;
	const FVector2D origin = GetCenter(focused->GetPaintSpaceGeometry());
	const double closeness = ClosenessFactor.GetValueOnGameThread();
	UWidget* best = nullptr;
	double bestScore = 0.;
	for (const TWeakObjectPtr<UWidget>& weak : TreeWidgets)
	{
		UWidget* const widget = weak.Get();
		const FVector2D way = widget ? GetCenter(widget->GetPaintSpaceGeometry()) - origin : FVector2D::ZeroVector;
		const double progress = way.X * ahead.X + way.Y * ahead.Y;
		if (progress <= 0. || !widget->IsVisible())
		{
			continue;
		}
		// Lower is better. Grows with the distance, and with the angle to the direction of navigation.
		const double score = closeness * way.Size() - progress;
		if (!best || score < bestScore)
		{
			best = widget;
			bestScore = score;
		}
	}
	if (!best)
	{
		mOnNavigateBorder.Broadcast(NavigationDirection, focused->GetPaintSpaceGeometry());
	}
	return best;
}
