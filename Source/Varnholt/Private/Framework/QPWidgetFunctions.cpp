#include "Framework/QPBlueprintFunctionLibrary.h"

#include "Blueprint/UserWidget.h"
#include "Blueprint/WidgetTree.h"
#include "Components/DirectionalLightComponent.h"
#include "Components/PanelWidget.h"
#include "Components/ScrollBox.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/GameViewportClient.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "Fonts/FontMeasure.h"
#include "Framework/Application/SlateApplication.h"
#include "GameFramework/PlayerController.h"
#include "HAL/PlatformApplicationMisc.h"
#include "Interface/QPBaseUI.h"
#include "Interface/QPHUD.h"
#include "Interface/QPPopupWidgetContent.h"
#include "Interface/QPUserWidget.h"
#include "TimerManager.h"
#include "Widgets/SWidget.h"

// Popups

static UQPBaseUI* FindBaseUI(const APlayerController* player)
{
	const AQPHUDBase* const hud = player ? player->GetHUD<AQPHUDBase>() : nullptr;
	return hud ? hud->GetBaseUI() : nullptr;
}

static void QueuePopup(const APlayerController* player, FPopupData data, bool restoreFocusOnClose)
{
	if (UQPBaseUI* const baseUI = FindBaseUI(player))
	{
		if (restoreFocusOnClose && FSlateApplication::IsInitialized())
		{
			data.WidgetToFocusOnClose = FSlateApplication::Get().GetUserFocusedWidget(0);
		}
		baseUI->AddPopupToQueue(data);
	}
}

static FPopupData MakePopup(FText& title, FText& body, EPopupId buttons, UObject* instigator)
{
	FPopupData data;
	data.Title = MoveTemp(title);
	data.Body = MoveTemp(body);
	data.ID = buttons;
	data.Instigator = instigator;
	return data;
}

void UQPBlueprintFunctionLibrary::AddPopup(APlayerController* controller, FText Title, FText Body,
	const FPopupConfirmClicked& ConfirmClickDelegate, EPopupId PopupID, TSubclassOf<UUserWidget> popupClass,
	UObject* popupInstigator)
{
	FPopupData data = MakePopup(Title, Body, PopupID, popupInstigator);
	data.PopupClass = popupClass;
	data.PopupConfirmClickedDelegate = ConfirmClickDelegate;
	QueuePopup(controller, MoveTemp(data), false);
}

void UQPBlueprintFunctionLibrary::AddPopupWithCloseDelegate(APlayerController* controller, FText Title, FText Body,
	const FPopupClosed& CloseDelegate, EPopupId PopupID, TSubclassOf<UUserWidget> popupClass, UObject* popupInstigator,
	bool restoreFocusOnClose)
{
	FPopupData data = MakePopup(Title, Body, PopupID, popupInstigator);
	data.PopupClass = popupClass;
	data.PopupClosedDelegate = CloseDelegate;
	QueuePopup(controller, MoveTemp(data), restoreFocusOnClose);
}

void UQPBlueprintFunctionLibrary::AddPopupWithContent(APlayerController* controller, FText Title, FText Body,
	const FPopupClosed& CloseDelegate, UQPPopupWidgetContent* Content, EPopupId PopupID, UObject* popupInstigator,
	bool restoreFocusOnClose)
{
	FPopupData data = MakePopup(Title, Body, PopupID, popupInstigator);
	data.PopupContent = Content;
	data.PopupClosedDelegate = CloseDelegate;
	QueuePopup(controller, MoveTemp(data), restoreFocusOnClose);
}

void UQPBlueprintFunctionLibrary::ClearPopupQueueOfClass(APlayerController* controller, TSubclassOf<UUserWidget> widgetClass)
{
	if (UQPBaseUI* const baseUI = FindBaseUI(controller))
	{
		baseUI->ClearPopupQueueOfClass(widgetClass);
	}
}

void UQPBlueprintFunctionLibrary::ClearPopupQueueOfContentClass(
	APlayerController* controller, TSubclassOf<UQPPopupWidgetContent> contentClass)
{
	if (UQPBaseUI* const baseUI = FindBaseUI(controller))
	{
		baseUI->ClearPopupQueueAndPopupOfContentClass(contentClass);
	}
}

void UQPBlueprintFunctionLibrary::ClosePopup(APlayerController* controller)
{
	if (UQPBaseUI* const baseUI = FindBaseUI(controller))
	{
		baseUI->ClosePopup();
	}
}

// Nested widgets

/** Visits parents before their children, also inside user widgets. Stops when `visit` returns false. */
static bool VisitWidgets(UWidget* widget, TFunctionRef<bool(UWidget*)> visit)
{
	if (!widget)
	{
		return true;
	}
	if (!visit(widget))
	{
		return false;
	}
	if (const UPanelWidget* const panel = Cast<UPanelWidget>(widget))
	{
		for (int32 index = 0; index < panel->GetChildrenCount(); ++index)
		{
			if (!VisitWidgets(panel->GetChildAt(index), visit))
			{
				return false;
			}
		}
		return true;
	}
	const UUserWidget* const user = Cast<UUserWidget>(widget);
	return !user || VisitWidgets(user->GetRootWidget(), visit);
}

static bool IsOfClass(const UWidget* widget, const UClass* type)
{
	return type && widget->IsA(type);
}

void UQPBlueprintFunctionLibrary::GetAllChildWidgetsOfClass(
	UWidget* rootWidget, TSubclassOf<UWidget> widgetClass, TArray<UWidget*>& foundWidgets)
{
	GetAllChildWidgetsOfAnyClass(rootWidget, {widgetClass}, foundWidgets);
}

void UQPBlueprintFunctionLibrary::GetAllChildWidgetsOfAnyClass(
	UWidget* rootWidget, const TArray<TSubclassOf<UWidget>>& widgetClasses, TArray<UWidget*>& foundWidgets)
{
	check(rootWidget);
	VisitWidgets(rootWidget,
		[&](UWidget* widget)
		{
			if (widgetClasses.ContainsByPredicate(
					[widget](const TSubclassOf<UWidget>& type) { return IsOfClass(widget, type.Get()); }))
			{
				foundWidgets.Add(widget);
			}
			return true;
		});
}

void UQPBlueprintFunctionLibrary::GetVisibleChildWidgetsOfClass(
	UWidget* rootWidget, TSubclassOf<UWidget> widgetClass, bool bUseIsReallyVisible, TArray<UWidget*>& foundWidgets)
{
	VisitWidgets(rootWidget,
		[&](UWidget* widget)
		{
			if (!IsOfClass(widget, widgetClass.Get()))
			{
				return true;
			}
			const ESlateVisibility visibility = widget->GetVisibility();
			const bool isVisible = bUseIsReallyVisible
									   ? IsReallyVisible(widget)
									   : visibility != ESlateVisibility::Collapsed && visibility != ESlateVisibility::Hidden;
			if (isVisible)
			{
				foundWidgets.Add(widget);
			}
			return true;
		});
}

UWidget* UQPBlueprintFunctionLibrary::GetFirstChildWidgetOfClass(UWidget* rootWidget, TSubclassOf<UWidget> widgetClass)
{
	check(rootWidget);
	UWidget* found = nullptr;
	VisitWidgets(rootWidget,
		[&](UWidget* widget)
		{
			found = IsOfClass(widget, widgetClass.Get()) ? widget : nullptr;
			return !found;
		});
	return found;
}

/** Returns the panel around a widget. For the root widget, returns its user widget. */
static UWidget* FindWidgetAround(const UWidget* widget)
{
	if (UWidget* const panel = widget->GetParent())
	{
		return panel;
	}
	const UWidgetTree* const tree = Cast<UWidgetTree>(widget->GetOuter());
	return tree ? Cast<UUserWidget>(tree->GetOuter()) : nullptr;
}

UWidget* UQPBlueprintFunctionLibrary::GetFirstParentWidgetOfClass(UWidget* childWidget, TSubclassOf<UWidget> widgetClass)
{
	check(childWidget != nullptr);
	UWidget* widget = FindWidgetAround(childWidget);
	while (widget && !IsOfClass(widget, widgetClass.Get()))
	{
		widget = FindWidgetAround(widget);
	}
	return widget;
}

static TArray<UWidget*> GetChildren(const UPanelWidget& panel)
{
	TArray<UWidget*> children;
	for (int32 index = 0; index < panel.GetChildrenCount(); ++index)
	{
		children.Add(panel.GetChildAt(index));
	}
	return children;
}

void UQPBlueprintFunctionLibrary::GetAllWidgetsOfClassInHierarchy(
	UWidget* hierarchyContext, TSubclassOf<UWidget> widgetClass, TArray<UWidget*>& foundWidgets)
{
	check(hierarchyContext);
	check(hierarchyContext->GetParent());
	UWidget* top = hierarchyContext;
	while (top->GetParent())
	{
		top = top->GetParent();
	}
	TArray<UWidget*> widgets = {top};
	for (int32 index = 0; index < widgets.Num(); ++index)
	{
		UWidget* const widget = widgets[index];
		if (!widget)
		{
			continue;
		}
		if (IsOfClass(widget, widgetClass.Get()))
		{
			foundWidgets.Add(widget);
		}
		if (const UPanelWidget* const panel = Cast<UPanelWidget>(widget))
		{
			widgets.Append(GetChildren(*panel));
		}
	}
}

bool UQPBlueprintFunctionLibrary::IsReallyVisible(const UWidget* Widget)
{
	const UWidget* widget = Widget;
	while (widget && widget->IsVisible())
	{
		const UWidget* const around = FindWidgetAround(widget);
		if (!around)
		{
			return true;
		}
		widget = around;
	}
	return false;
}

bool UQPBlueprintFunctionLibrary::HasAnyVisibleChildren(UPanelWidget* panel)
{
	check(panel);
	return GetChildren(*panel).ContainsByPredicate([](const UWidget* child) { return child && child->IsVisible(); });
}

static UWidget* GetSibling(const UWidget* widget, int32 distance)
{
	const UPanelWidget* const panel = widget->GetParent();
	const int32 index = panel ? panel->GetChildIndex(widget) + distance : INDEX_NONE;
	return panel && index >= 0 && index < panel->GetChildrenCount() ? panel->GetChildAt(index) : nullptr;
}

UWidget* UQPBlueprintFunctionLibrary::GetNextChild(UWidget* widget)
{
	check(widget);
	return GetSibling(widget, 1);
}

UWidget* UQPBlueprintFunctionLibrary::GetPreviousChild(UWidget* widget)
{
	check(widget);
	return GetSibling(widget, -1);
}

void UQPBlueprintFunctionLibrary::RemoveAndReleaseChildFromPanel(AQPHUD* hud, UPanelWidget* panelWidget, int32 index)
{
	check(hud);
	check(panelWidget);
	UUserWidget* const child = Cast<UUserWidget>(panelWidget->GetChildAt(index));
	panelWidget->RemoveChildAt(index);
	hud->ReleaseWidget(child);
}

void UQPBlueprintFunctionLibrary::RemoveAndReleaseAllChildsFromPanel(AQPHUD* hud, UPanelWidget* panelWidget)
{
	check(hud);
	check(panelWidget);
	while (panelWidget->GetChildrenCount() > 0)
	{
		RemoveAndReleaseChildFromPanel(hud, panelWidget, 0);
	}
}

// Focused widgets

UUserWidget* UQPBlueprintFunctionLibrary::GetFocusedUserWidget()
{
	return UQPUserWidget::FindAroundFocus([](UUserWidget&) { return true; });
}

UUserWidget* UQPBlueprintFunctionLibrary::GetFirstFocusedUserWidgetOfClass(TSubclassOf<UUserWidget> widgetClass)
{
	return GetFirstFocusedUserWidgetOfAnyClass({widgetClass});
}

UUserWidget* UQPBlueprintFunctionLibrary::GetFirstFocusedUserWidgetOfAnyClass(
	const TArray<TSubclassOf<UUserWidget>>& widgetClasses)
{
	return UQPUserWidget::FindAroundFocus(
		[&widgetClasses](UUserWidget& widget)
		{
			return widgetClasses.ContainsByPredicate(
				[&widget](const TSubclassOf<UUserWidget>& type) { return IsOfClass(&widget, type.Get()); });
		});
}

UUserWidget* UQPBlueprintFunctionLibrary::GetFirstFocusedUserWidgetOfInterface(TSubclassOf<UInterface> widgetInterface)
{
	return UQPUserWidget::FindAroundFocus([widgetInterface](UUserWidget& widget)
		{ return widgetInterface && widget.GetClass()->ImplementsInterface(widgetInterface); });
}

FGeometry UQPBlueprintFunctionLibrary::GetFocusedWidgetGeometry()
{
	const TSharedPtr<SWidget> focused =
		FSlateApplication::IsInitialized() ? FSlateApplication::Get().GetUserFocusedWidget(0) : nullptr;
	return focused ? focused->GetTickSpaceGeometry() : FGeometry();
}

UWidget* UQPBlueprintFunctionLibrary::FindWidgetToFocus(UWidget* Widget, EQPFocusReason FocusReason)
{
	if (!Widget || !Widget->IsVisible())
	{
		return nullptr;
	}
	if (Widget->Implements<UQPFocusableWidget>())
	{
		UWidget* const chosen = IQPFocusableWidget::Execute_GetWidgetToFocus(Widget, FocusReason);
		UWidget* const found = chosen && chosen != Widget ? FindWidgetToFocus(chosen, FocusReason) : nullptr;
		if (!chosen || found)
		{
			return found;
		}
	}
	const TSharedPtr<SWidget> slateWidget = Widget->GetCachedWidget();
	if (slateWidget && slateWidget->SupportsKeyboardFocus())
	{
		return Widget;
	}
	if (const UPanelWidget* const panel = Cast<UPanelWidget>(Widget))
	{
		for (int32 index = 0; index < panel->GetChildrenCount(); ++index)
		{
			if (UWidget* const found = FindWidgetToFocus(panel->GetChildAt(index), FocusReason))
			{
				return found;
			}
		}
		return nullptr;
	}
	const UUserWidget* const user = Cast<UUserWidget>(Widget);
	return user ? FindWidgetToFocus(user->GetRootWidget(), FocusReason) : nullptr;
}

// Neighboring widgets

static FVector2D GetStart(const FGeometry& geometry)
{
	return geometry.GetAbsolutePosition();
}

static FVector2D GetEnd(const FGeometry& geometry)
{
	return geometry.GetAbsolutePosition() + geometry.GetAbsoluteSize();
}

static FVector2D GetCenter(const FGeometry& geometry)
{
	return geometry.LocalToAbsolute(geometry.GetLocalSize() * 0.5);
}

FVector2D UQPBlueprintFunctionLibrary::GetShortestDistance(const FGeometry& fromGeometry, const FGeometry& toGeometry)
{
	const FVector2D after = GetStart(toGeometry) - GetEnd(fromGeometry);
	const FVector2D before = GetStart(fromGeometry) - GetEnd(toGeometry);
	return FVector2D(FMath::Max3(after.X, before.X, 0.), FMath::Max3(after.Y, before.Y, 0.));
}

FVector2D UQPBlueprintFunctionLibrary::GetLongestDistance(const FGeometry& fromGeometry, const FGeometry& toGeometry)
{
	const FVector2D after = GetEnd(toGeometry) - GetStart(fromGeometry);
	const FVector2D before = GetEnd(fromGeometry) - GetStart(toGeometry);
	return FVector2D(FMath::Max(after.X, before.X), FMath::Max(after.Y, before.Y));
}

/** Distances that differ by less are treated as equal. */
constexpr float SameDistance = 0.0001f;

UWidget* UQPBlueprintFunctionLibrary::FindClosestWidget(
	const FGeometry& geometry, const TArray<UWidget*>& widgets, bool bOnlyVisible, bool)
{
	const FVector2D origin = GetCenter(geometry);
	UWidget* best = nullptr;
	float bestDistance = TNumericLimits<float>::Max();
	for (UWidget* const widget : widgets)
	{
		if (!widget || (bOnlyVisible && !widget->IsVisible()))
		{
			continue;
		}
		const FGeometry& place = widget->GetCachedGeometry();
		const float distance = float(GetShortestDistance(geometry, place).SizeSquared());
		if (best && FMath::Abs(distance - bestDistance) < SameDistance)
		{
			const FVector2D bestCenter = GetCenter(best->GetCachedGeometry());
			if ((GetCenter(place) - origin).SizeSquared() < (bestCenter - origin).SizeSquared())
			{
				best = widget;
			}
		}
		else if (distance < bestDistance)
		{
			best = widget;
			bestDistance = distance;
		}
	}
	return best;
}

UWidget* UQPBlueprintFunctionLibrary::FindClosestChild(const FGeometry& geometry, UPanelWidget* parentWidget)
{
	check(parentWidget);
	return FindClosestWidget(geometry, GetChildren(*parentWidget), true, false);
}

UWidget* UQPBlueprintFunctionLibrary::FindOppositeWidgetY(
	const FGeometry& geometry, const TArray<UWidget*>& widgets, bool bOnlyVisible, bool)
{
	UWidget* best = nullptr;
	float bestX = TNumericLimits<float>::Max();
	float bestY = 0.f;
	for (UWidget* const widget : widgets)
	{
		if (!widget || (bOnlyVisible && !widget->IsVisible()))
		{
			continue;
		}
		const float x = float(GetShortestDistance(geometry, widget->GetCachedGeometry()).X);
		const float y = float(GetLongestDistance(geometry, widget->GetCachedGeometry()).Y);
		const bool isSameColumn = best && FMath::Abs(x - bestX) < SameDistance;
		if (isSameColumn ? y > bestY : x < bestX)
		{
			best = widget;
			bestX = x;
			bestY = y;
		}
	}
	return best;
}

bool UQPBlueprintFunctionLibrary::IsWidgetUnderCursor(ULocalPlayer* localPlayer, UWidget* widget)
{
	const TSharedPtr<FSlateUser> user = localPlayer ? localPlayer->GetSlateUser() : nullptr;
	return user && widget && user->IsWidgetUnderCursor(widget->GetCachedWidget());
}

// Rendering

void UQPBlueprintFunctionLibrary::ED_SetMinDrawDistance(UStaticMeshComponent* Comp, float Distance)
{
	if (Comp)
	{
		Comp->MinDrawDistance = Distance;
	}
}

void UQPBlueprintFunctionLibrary::SetTraceDistance(UDirectionalLightComponent* DirectionalLight, float Value)
{
	if (DirectionalLight)
	{
		DirectionalLight->TraceDistance = Value;
		DirectionalLight->MarkRenderStateDirty();
	}
}

// Text, clipboard and keyboard

FText UQPBlueprintFunctionLibrary::CutTextByPixelOffset(
	const FText& text, const FSlateFontInfo& inFontInfo, int32 horizontalOffset, const FString& suffix)
{
	const FSlateFontMeasure measure;
	if (double(horizontalOffset) >= measure.Measure(text, inFontInfo).X)
	{
		return text;
	}
	const int32 room = horizontalOffset - int32(measure.Measure(suffix, inFontInfo).X);
	const int32 last = measure.FindLastWholeCharacterIndexBeforeOffset(text, inFontInfo, room);
	return FText::FromString(text.ToString().Left(last + 1).TrimEnd() + suffix);
}

void UQPBlueprintFunctionLibrary::CopyTextToClipboard(FText textToCopy)
{
	FPlatformApplicationMisc::ClipboardCopy(*textToCopy.ToString());
}

FText UQPBlueprintFunctionLibrary::CopyTextFromClipboard()
{
	FString text;
	FPlatformApplicationMisc::ClipboardPaste(text);
	return FText::FromString(text);
}

bool UQPBlueprintFunctionLibrary::GetKeyState(const UObject* WorldContextObject, FKey Key)
{
	const UWorld* const world = WorldContextObject ? WorldContextObject->GetWorld() : nullptr;
	const UGameViewportClient* const viewport = world && world->IsGameWorld() ? world->GetGameViewport() : nullptr;
	return viewport && viewport->Viewport.KeyState(Key);
}

void UQPBlueprintFunctionLibrary::SimulateKeyDownEvent(FKeyEvent keyEvent)
{
	if (FSlateApplication::IsInitialized())
	{
		FSlateApplication::Get().ProcessKeyDownEvent(keyEvent);
	}
}

void UQPBlueprintFunctionLibrary::SimulateKeyUpEvent(FKeyEvent keyEvent)
{
	if (FSlateApplication::IsInitialized())
	{
		FSlateApplication::Get().ProcessKeyUpEvent(keyEvent);
	}
}

void UQPBlueprintFunctionLibrary::ScrollToEndAfterTwoTicks(UScrollBox* scrollBox)
{
	const UWorld* const world = scrollBox ? scrollBox->GetWorld() : nullptr;
	if (!world)
	{
		return;
	}
	const FTimerDelegate scroll = FTimerDelegate::CreateWeakLambda(scrollBox, [scrollBox] { scrollBox->ScrollToEnd(); });
	world->GetTimerManager().SetTimerForNextTick(FTimerDelegate::CreateWeakLambda(
		scrollBox, [scrollBox, scroll] { scrollBox->GetWorld()->GetTimerManager().SetTimerForNextTick(scroll); }));
}
