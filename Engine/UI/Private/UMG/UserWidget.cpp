#include "Blueprint/UserWidget.h"

#include "Blueprint/WidgetTree.h"
#include "Components/PanelWidget.h"
#include "Engine/GameInstance.h"
#include "Engine/GameViewportClient.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "Extensions/UserWidgetExtension.h"
#include "GameFramework/PlayerController.h"
#include "Logging/LogMacros.h"
#include "Misc/CoreGlobals.h"
#include "Slate/SObjectWidget.h"

DEFINE_LOG_CATEGORY_STATIC(LogUMG, Log, All);

UUserWidget* UUserWidget::CreateWidgetInstance(UObject* owner, TSubclassOf<UUserWidget> type, FName name)
{
	if (!IsValid(owner) || !type || type->HasAnyClassFlags(CLASS_Abstract))
	{
		UE_LOG(LogUMG, Warning, TEXT("No widget of class %s is made for %s"), *GetNameSafe(type.Get()), *GetNameSafe(owner));
		return nullptr;
	}
	if (IsRunningDedicatedServer())
	{
		return nullptr;
	}
	APlayerController* const player = Cast<APlayerController>(owner);
	if (player && !player->IsLocalController())
	{
		UE_LOG(LogUMG, Error, TEXT("%s cannot own widgets: the player sits elsewhere"), *player->GetName());
		return nullptr;
	}
	const UWidget* const parent = Cast<UWidget>(owner);
	UObject* outer = owner;
	if (player)
	{
		// Uses the game instance as outer, because the player controller is replaced when the world changes.
		outer = player->GetWorld()->GetGameInstance();
	}
	else if (const UUserWidget* const parentUser = Cast<UUserWidget>(owner))
	{
		outer = parentUser->WidgetTree;
	}
	UUserWidget* const widget = NewObject<UUserWidget>(outer ? outer : owner, type, name);
	widget->OwningLocalPlayer = player ? player->GetLocalPlayer() : parent ? parent->GetOwningLocalPlayer() : nullptr;
	widget->Initialize();
	return widget;
}

void UUserWidget::Initialize()
{
	if (Exchange(bIsInitialized, true))
	{
		return;
	}
	static uint32 numCreated = 0;
	CreationNumber = ++numCreated;
	if (!WidgetTree)
	{
		WidgetTree = NewObject<UWidgetTree>(this);
	}
	WidgetTree->JoinSlots();
	WidgetTree->ForEachWidget(
		[](UWidget* widget)
		{
			if (UUserWidget* const inner = Cast<UUserWidget>(widget))
			{
				inner->Initialize();
			}
		});
	NativeOnInitialized();
}

TSharedRef<SWidget> UUserWidget::RebuildWidget()
{
	Initialize();
	UWidget* const root = GetRootWidget();
	return root ? root->TakeWidget() : SNullWidget::NullWidget;
}

TSharedRef<SWidget> UUserWidget::WrapWidget(const TSharedRef<SWidget>& rebuilt)
{
	return SNew(SObjectWidget, this)[rebuilt];
}

void UUserWidget::ReleaseSlateResources(bool releaseChildren)
{
	Super::ReleaseSlateResources(releaseChildren);
	if (UWidget* const root = GetRootWidget(); root && releaseChildren)
	{
		root->ReleaseSlateResources(true);
	}
}

void UUserWidget::AddToViewport(int32 ZOrder)
{
	const UWorld* const world = GetWorld();
	UGameViewportClient* const viewport = world ? world->GetGameViewport() : nullptr;
	if (!viewport || GetParent())
	{
		UE_LOG(LogUMG, Warning, TEXT("%s is not shown: %s"), *GetName(),
			viewport ? TEXT("it is inside another widget") : TEXT("there is no viewport"));
		return;
	}
	if (!IsInViewport())
	{
		viewport->AddViewportWidgetContent(TakeWidget(), ZOrder);
	}
}

bool UUserWidget::AddToPlayerScreen(int32 ZOrder)
{
	if (!GetOwningLocalPlayer())
	{
		return false;
	}
	AddToViewport(ZOrder);
	return IsInViewport();
}

bool UUserWidget::IsInViewport() const
{
	const UWorld* const world = GetWorld();
	const UGameViewportClient* const viewport = world ? world->GetGameViewport() : nullptr;
	const TSharedPtr<SWidget> widget = GetCachedWidget();
	return viewport && widget && viewport->HasViewportWidgetContent(widget.ToSharedRef());
}

void UUserWidget::RemoveFromParent()
{
	if (IsInViewport())
	{
		GetWorld()->GetGameViewport()->RemoveViewportWidgetContent(GetCachedWidget().ToSharedRef());
	}
	else
	{
		Super::RemoveFromParent();
	}
}

ULocalPlayer* UUserWidget::GetOwningLocalPlayer() const
{
	if (ULocalPlayer* const player = OwningLocalPlayer.Get())
	{
		return player;
	}
	if (const UUserWidget* const around = GetTypedOuter<UUserWidget>())
	{
		return around->GetOwningLocalPlayer();
	}
	const UWorld* const world = GetOuter()->GetWorld();
	return world ? world->GetFirstLocalPlayerFromController() : nullptr;
}

APlayerController* UUserWidget::GetOwningPlayer() const
{
	const ULocalPlayer* const player = GetOwningLocalPlayer();
	return player ? player->PlayerController.Get() : nullptr;
}

APawn* UUserWidget::GetOwningPlayerPawn() const
{
	const APlayerController* const player = GetOwningPlayer();
	return player ? player->GetPawn() : nullptr;
}

UWorld* UUserWidget::GetWorld() const
{
	if (IsTemplate())
	{
		return nullptr;
	}
	const ULocalPlayer* const player = OwningLocalPlayer.Get();
	UWorld* const playersWorld = player && player->PlayerController ? player->PlayerController->GetWorld() : nullptr;
	return playersWorld ? playersWorld : GetOuter()->GetWorld();
}

UWidget* UUserWidget::GetRootWidget() const
{
	return WidgetTree ? WidgetTree->RootWidget.Get() : nullptr;
}

UWidget* UUserWidget::GetWidgetFromName(const FName& name) const
{
	return WidgetTree ? WidgetTree->FindWidget(name) : nullptr;
}

UUserWidgetExtension* UUserWidget::GetExtension(TSubclassOf<UUserWidgetExtension> type) const
{
	for (UUserWidgetExtension* const extension : Extensions)
	{
		if (extension && extension->IsA(type))
		{
			return extension;
		}
	}
	return nullptr;
}

void UWidgetTree::ForEachWidget(TFunctionRef<void(UWidget*)> visit) const
{
	TArray<UWidget*> left = {RootWidget};
	while (!left.IsEmpty())
	{
		UWidget* const widget = left.Pop();
		if (!widget)
		{
			continue;
		}
		visit(widget);
		if (const UPanelWidget* const panel = Cast<UPanelWidget>(widget))
		{
			for (int32 index = panel->GetChildrenCount() - 1; index >= 0; --index)
			{
				left.Add(panel->GetChildAt(index));
			}
		}
	}
}

UWidget* UWidgetTree::FindWidget(const FName& name) const
{
	UWidget* found = nullptr;
	ForEachWidget(
		[&](UWidget* widget)
		{
			if (!found && widget->GetFName() == name)
			{
				found = widget;
			}
		});
	return found;
}

void UWidgetTree::JoinSlots()
{
	ForEachWidget(
		[](UWidget* widget)
		{
			if (UPanelWidget* const panel = Cast<UPanelWidget>(widget))
			{
				panel->Slots.RemoveAll([](const UPanelSlot* slot) { return !slot; });
				for (UPanelSlot* const slot : panel->Slots)
				{
					slot->Parent = panel;
					if (slot->Content)
					{
						slot->Content->Slot = slot;
					}
				}
			}
		});
}
