#include "Components/Widget.h"

#include "Blueprint/UserWidget.h"
#include "Components/PanelWidget.h"
#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "Framework/Application/SlateApplication.h"
#include "GameFramework/PlayerController.h"
#include "Widgets/Layout/SBox.h"

UPanelWidget* UWidget::GetParent() const
{
	return Slot ? Slot->Parent.Get() : nullptr;
}

void UWidget::RemoveFromParent()
{
	if (UPanelWidget* const parent = GetParent())
	{
		parent->RemoveChild(this);
	}
}

TSharedRef<SWidget> UWidget::TakeWidget()
{
	return TakeWidget([this](const TSharedRef<SWidget>& rebuilt) { return WrapWidget(rebuilt); });
}

TSharedRef<SWidget> UWidget::TakeWidget(TFunctionRef<TSharedRef<SWidget>(const TSharedRef<SWidget>&)> wrap)
{
	if (const TSharedPtr<SWidget> known = GetCachedWidget())
	{
		return known.ToSharedRef();
	}
	const TSharedRef<SWidget> built = wrap(RebuildWidget());
	CachedWidget = built;
	SynchronizeProperties();
	return built;
}

TSharedRef<SWidget> UWidget::RebuildWidget()
{
	return SNew(SBox);
}

void UWidget::SynchronizeProperties()
{
	SetVisibility(Visibility);
	for (const auto& [direction, rule] : NavigationRules)
	{
		ApplyNavigationRule(direction, rule);
	}
}

void UWidget::SetVisibility(ESlateVisibility InVisibility)
{
	Visibility = InVisibility;
	if (const TSharedPtr<SWidget> widget = GetCachedWidget())
	{
		widget->SetVisibility(EVisibility{uint8(Visibility)});
	}
}

bool UWidget::IsVisible() const
{
	const TSharedPtr<SWidget> widget = GetCachedWidget();
	return widget && widget->GetVisibility().IsVisible();
}

const FGeometry& UWidget::GetTickSpaceGeometry() const
{
	const TSharedPtr<SWidget> widget = GetCachedWidget();
	return widget ? widget->GetTickSpaceGeometry() : SNullWidget::NullWidget->GetTickSpaceGeometry();
}

const FGeometry& UWidget::GetPaintSpaceGeometry() const
{
	const TSharedPtr<SWidget> widget = GetCachedWidget();
	return widget ? widget->GetPaintSpaceGeometry() : SNullWidget::NullWidget->GetPaintSpaceGeometry();
}

void UWidget::SetFocus()
{
	SetUserFocus(GetOwningPlayer());
}

void UWidget::SetUserFocus(APlayerController* PlayerController)
{
	const ULocalPlayer* const player = PlayerController ? PlayerController->GetLocalPlayer() : nullptr;
	const TSharedPtr<FSlateUser> user = player ? player->GetSlateUser() : nullptr;
	const TSharedPtr<SWidget> widget = GetCachedWidget();
	if (user && widget)
	{
		user->SetFocus(widget.ToSharedRef());
	}
}

void UWidget::SetKeyboardFocus()
{
	if (const TSharedPtr<SWidget> widget = GetCachedWidget(); widget && FSlateApplication::IsInitialized())
	{
		FSlateApplication::Get().SetKeyboardFocus(widget);
	}
}

bool UWidget::HasKeyboardFocus() const
{
	const TSharedPtr<SWidget> widget = GetCachedWidget();
	return widget && widget->HasKeyboardFocus();
}

bool UWidget::HasFocusedDescendants() const
{
	const TSharedPtr<SWidget> widget = GetCachedWidget();
	return widget && FSlateApplication::IsInitialized() && FSlateApplication::Get().HasFocusedDescendants(widget.ToSharedRef());
}

void UWidget::SetNavigationRuleCustomBoundary(EUINavigation Direction, FCustomWidgetNavigationDelegate InCustomDelegate)
{
	NavigationRules.RemoveAll([Direction](const auto& entry) { return entry.Key == Direction; });
	NavigationRules.Emplace(Direction, InCustomDelegate);
	ApplyNavigationRule(Direction, InCustomDelegate);
}

void UWidget::ApplyNavigationRule(EUINavigation direction, const FCustomWidgetNavigationDelegate& rule) const
{
	if (const TSharedPtr<SWidget> widget = GetCachedWidget())
	{
		widget->SetNavigationRule(direction, SWidget::FNavigationRule::CreateLambda(
												 [rule](EUINavigation to) -> TSharedPtr<SWidget>
												 {
													 const UWidget* const next = rule.IsBound() ? rule.Execute(to) : nullptr;
													 return next ? next->GetCachedWidget() : nullptr;
												 }));
	}
}

APlayerController* UWidget::GetOwningPlayer() const
{
	const UUserWidget* const owner = GetTypedOuter<UUserWidget>();
	return owner ? owner->GetOwningPlayer() : nullptr;
}

ULocalPlayer* UWidget::GetOwningLocalPlayer() const
{
	const UUserWidget* const owner = GetTypedOuter<UUserWidget>();
	return owner ? owner->GetOwningLocalPlayer() : nullptr;
}

UGameInstance* UWidget::GetGameInstance() const
{
	const UWorld* const world = GetWorld();
	return world ? world->GetGameInstance() : nullptr;
}

UWorld* UWidget::GetWorld() const
{
	const UUserWidget* const owner = GetTypedOuter<UUserWidget>();
	return owner ? owner->GetWorld() : nullptr;
}
