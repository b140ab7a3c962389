#include "Interface/QPGridNavigationHelper.h"

#include "Framework/Application/SlateApplication.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Layout/WidgetPath.h"
#include "QPNavigationRules.h"
#include "Widgets/SWidget.h"

/**
 * Sort keys of a candidate, lower is better. A key only counts if all keys before it are equal. The first key is negative if the widget
 * does not lie in the direction of navigation.
 */
struct UQPGridNavigationHelper::FKeys
{
	bool IsBetterThan(const FKeys& other) const
	{
		for (int32 index = 0; index < 3; ++index)
		{
			constexpr float SameDistance = 1.f;
			if (FMath::Abs(other.Values[index] - Values[index]) >= SameDistance)
			{
				return Values[index] < other.Values[index];
			}
		}
		return false;
	}

	float Values[3];
};

void UQPGridNavigationHelper::NativeConstruct()
{
	Super::NativeConstruct();
	if (!FSlateApplication::IsInitialized())
	{
		return;
	}
	FocusChangingHandle = FSlateApplication::Get().OnFocusChanging().AddWeakLambda(this,
		[this](const FFocusEvent& event, const FWeakWidgetPath&, const TSharedPtr<SWidget>&, const FWidgetPath&,
			const TSharedPtr<SWidget>&)
		{
			// Navigation up and down stays in one column. A focus change for another reason, for example a click, ends this.
			KeptColumnX = event.GetCause() == EFocusCause::Navigation ? KeptColumnX : -1.;
		});
}

void UQPGridNavigationHelper::NativeDestruct()
{
	if (FSlateApplication::IsInitialized())
	{
		FSlateApplication::Get().OnFocusChanging().Remove(FocusChangingHandle);
	}
	Super::NativeDestruct();
}

void UQPGridNavigationHelper::SetupNavigation(const TArray<UWidget*>& widgets)
{
	GridWidgets = TArray<TWeakObjectPtr<UWidget>>(widgets);
	SetNavigationRules(this, widgets);
	KeptColumnX = -1.;
}

UWidget* UQPGridNavigationHelper::DoNavigation(EUINavigation NavigationDirection)
{
	const TSharedPtr<SWidget> focused = FSlateApplication::Get().GetUserFocusedWidget(0);
	if (!focused)
	{
		return nullptr;
	}
	UWidget* const next = FindNext(*focused, NavigationDirection);
	if (!next)
	{
		mOnNavigateBorder.Broadcast(NavigationDirection, focused->GetPaintSpaceGeometry());
	}
	else if (mKeepColumn && (NavigationDirection == EUINavigation::Left || NavigationDirection == EUINavigation::Right))
	{
		const FGeometry& place = next->GetPaintSpaceGeometry();
		KeptColumnX = place.LocalToAbsolute(place.GetLocalSize() * 0.5).X;
	}
	return next;
}

UWidget* UQPGridNavigationHelper::FindNextGridWidget(UWidget* Pivot, EUINavigation NavigationDirection) const
{
	const TSharedPtr<SWidget> pivot = Pivot ? Pivot->GetCachedWidget() : nullptr;
	return pivot ? FindNext(*pivot, NavigationDirection) : nullptr;
}

UWidget* UQPGridNavigationHelper::FindNext(const SWidget& from, EUINavigation direction) const
{
	constexpr float Farthest = TNumericLimits<float>::Max();
	FKeys best = {Farthest, Farthest, Farthest};
	UWidget* found = nullptr;
	for (const TWeakObjectPtr<UWidget>& weak : GridWidgets)
	{
		UWidget* const widget = weak.Get();
		if (!widget || !widget->IsVisible())
		{
			continue;
		}
		const FKeys keys = GetKeys(from.GetTickSpaceGeometry(), widget->GetTickSpaceGeometry(), direction);
		if (keys.Values[0] < 0.f || !keys.IsBetterThan(best))
		{
			continue;
		}
		if (UWidget* const toFocus = UQPBlueprintFunctionLibrary::FindWidgetToFocus(widget, EQPFocusReason::Navigation))
		{
			found = toFocus;
			best = keys;
		}
	}
	return found;
}

/** Returns the gap between the two widgets in this direction. Negative if they overlap. */
static double GetGap(const FGeometry& from, const FGeometry& to, EUINavigation direction)
{
	const FVector2D start = from.GetAbsolutePosition();
	const FVector2D end = start + from.GetAbsoluteSize();
	const FVector2D otherStart = to.GetAbsolutePosition();
	const FVector2D otherEnd = otherStart + to.GetAbsoluteSize();
	switch (direction)
	{
	case EUINavigation::Left:
		return start.X - otherEnd.X;
	case EUINavigation::Right:
		return otherStart.X - end.X;
	case EUINavigation::Up:
		return start.Y - otherEnd.Y;
	case EUINavigation::Down:
		return otherStart.Y - end.Y;
	default:
		return 0.;
	}
}

UQPGridNavigationHelper::FKeys UQPGridNavigationHelper::GetKeys(
	const FGeometry& from, const FGeometry& to, EUINavigation direction) const
{
	constexpr double AllowedOverlap = 1.;
	if (GetGap(from, to, direction) < -AllowedOverlap)
	{
		return {-1.f, -1.f, -1.f};
	}
	const bool isSideways = direction == EUINavigation::Left || direction == EUINavigation::Right;
	FVector2D center = from.LocalToAbsolute(from.GetLocalSize() * 0.5);
	if (!isSideways && mKeepColumn && KeptColumnX >= 0.)
	{
		center.X = KeptColumnX;
	}
	const float distance = float((to.LocalToAbsolute(to.GetLocalSize() * 0.5) - center).SizeSquared());
	const FVector2D shortest = UQPBlueprintFunctionLibrary::GetShortestDistance(from, to);
	const FVector2D longest = UQPBlueprintFunctionLibrary::GetLongestDistance(from, to);
	switch (isSideways ? mHorizontalNavigationStyle : mVerticalNavigationStyle)
	{
	case EQPGridNavigationStyle::PreferLeastNavigationDistance:
		return {float(isSideways ? shortest.X : shortest.Y), distance, 0.f};
	case EQPGridNavigationStyle::PreferLeastPerpendicularDistance:
		return {float(isSideways ? shortest.Y : shortest.X), float(isSideways ? longest.Y : longest.X), distance};
	}
	return {0.f, 0.f, 0.f};
}
