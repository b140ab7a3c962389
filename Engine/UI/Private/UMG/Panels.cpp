#include "Blueprint/UserWidget.h"
#include "Components/NamedSlot.h"
#include "Components/PanelWidget.h"
#include "Components/ScrollBox.h"
#include "Components/VerticalBox.h"
#include "Components/VerticalBoxSlot.h"
#include "Components/WidgetSwitcher.h"
#include "UObject/ObjectGlobals.h"
#include "Widgets/Layout/SBox.h"
#include "Widgets/Layout/SScrollBox.h"
#include "Widgets/Layout/SWidgetSwitcher.h"
#include "Widgets/SBoxPanel.h"

UWidget* UPanelWidget::GetChildAt(int32 Index) const
{
	return Slots.IsValidIndex(Index) && Slots[Index] ? Slots[Index]->Content.Get() : nullptr;
}

int32 UPanelWidget::GetChildIndex(const UWidget* Content) const
{
	return Content ? Slots.IndexOfByPredicate([Content](const UPanelSlot* slot) { return slot && slot->Content == Content; })
				   : INDEX_NONE;
}

UPanelSlot* UPanelWidget::AddChild(UWidget* Content)
{
	if (!Content || !CanAddMoreChildren())
	{
		return nullptr;
	}
	Content->RemoveFromParent();
	UPanelSlot* const slot = NewObject<UPanelSlot>(this, GetSlotClass());
	slot->Parent = this;
	slot->Content = Content;
	Content->Slot = slot;
	Slots.Add(slot);
	OnSlotAdded(slot);
	return slot;
}

bool UPanelWidget::RemoveChildAt(int32 Index)
{
	if (!Slots.IsValidIndex(Index))
	{
		return false;
	}
	UPanelSlot* const slot = Slots[Index];
	Slots.RemoveAt(Index);
	if (slot->Content)
	{
		slot->Content->Slot = nullptr;
	}
	OnSlotRemoved(slot);
	slot->ReleaseSlateResources(true);
	slot->Parent = nullptr;
	slot->Content = nullptr;
	return true;
}

void UPanelWidget::ClearChildren()
{
	while (RemoveChildAt(Slots.Num() - 1))
	{
	}
}

void UPanelWidget::AddAllSlots()
{
	for (int32 index = 0; index < Slots.Num(); ++index)
	{
		OnSlotAdded(Slots[index]);
	}
}

void UPanelWidget::ReleaseSlateResources(bool releaseChildren)
{
	Super::ReleaseSlateResources(releaseChildren);
	for (UPanelSlot* const slot : Slots)
	{
		if (slot && releaseChildren)
		{
			slot->ReleaseSlateResources(true);
		}
	}
}

void UPanelSlot::ReleaseSlateResources(bool releaseChildren)
{
	// Skips user widgets, because their Slate widget may still be in use. They release their resources later.
	if (Content && !Content->IsA<UUserWidget>() && releaseChildren)
	{
		Content->ReleaseSlateResources(true);
	}
}

UPanelSlot* UContentWidget::SetContent(UWidget* Content)
{
	ClearChildren();
	return AddChild(Content);
}

// Functions to get the Slate widget of a slot's content, and to remove it from a panel

static TSharedRef<SWidget> TakeContent(const UPanelSlot* slot)
{
	return slot->Content ? slot->Content->TakeWidget() : SNullWidget::NullWidget;
}

template <typename PanelType>
static void RemoveContent(const TSharedPtr<PanelType>& panel, const UPanelSlot* slot)
{
	const TSharedPtr<SWidget> content = slot->Content ? slot->Content->GetCachedWidget() : nullptr;
	if (panel && content)
	{
		panel->RemoveSlot(content.ToSharedRef());
	}
}

TSharedRef<SWidget> UNamedSlot::RebuildWidget()
{
	MyBox = SNew(SBox);
	AddAllSlots();
	return MyBox.ToSharedRef();
}

void UNamedSlot::ReleaseSlateResources(bool releaseChildren)
{
	Super::ReleaseSlateResources(releaseChildren);
	MyBox.Reset();
}

void UNamedSlot::OnSlotAdded(UPanelSlot* slot)
{
	if (MyBox)
	{
		MyBox->SetContent(TakeContent(slot));
	}
}

void UNamedSlot::OnSlotRemoved(UPanelSlot*)
{
	if (MyBox)
	{
		MyBox->SetContent(SNullWidget::NullWidget);
	}
}

UClass* UVerticalBox::GetSlotClass() const
{
	return UVerticalBoxSlot::StaticClass();
}

TSharedRef<SWidget> UVerticalBox::RebuildWidget()
{
	MyVerticalBox = SNew(SVerticalBox);
	AddAllSlots();
	return MyVerticalBox.ToSharedRef();
}

void UVerticalBox::ReleaseSlateResources(bool releaseChildren)
{
	Super::ReleaseSlateResources(releaseChildren);
	MyVerticalBox.Reset();
}

void UVerticalBox::OnSlotAdded(UPanelSlot* slot)
{
	if (MyVerticalBox)
	{
		CastChecked<UVerticalBoxSlot>(slot)->BuildSlot(MyVerticalBox.ToSharedRef());
	}
}

void UVerticalBox::OnSlotRemoved(UPanelSlot* slot)
{
	RemoveContent(MyVerticalBox, slot);
}

void UVerticalBoxSlot::BuildSlot(TSharedRef<SVerticalBox> box)
{
	box->AddSlot()
		.FillHeight(Size.SizeRule == ESlateSizeRule::Fill ? Size.Value : 0.f)
		.Padding(Padding)
		.HAlign(HorizontalAlignment)
		.VAlign(VerticalAlignment)[TakeContent(this)];
}

TSharedRef<SWidget> UWidgetSwitcher::RebuildWidget()
{
	MyWidgetSwitcher = SNew(SWidgetSwitcher);
	AddAllSlots();
	return MyWidgetSwitcher.ToSharedRef();
}

void UWidgetSwitcher::SynchronizeProperties()
{
	Super::SynchronizeProperties();
	if (MyWidgetSwitcher)
	{
		MyWidgetSwitcher->SetActiveWidgetIndex(ActiveWidgetIndex);
	}
}

void UWidgetSwitcher::ReleaseSlateResources(bool releaseChildren)
{
	Super::ReleaseSlateResources(releaseChildren);
	MyWidgetSwitcher.Reset();
}

void UWidgetSwitcher::OnSlotAdded(UPanelSlot* slot)
{
	if (MyWidgetSwitcher)
	{
		MyWidgetSwitcher->AddSlot()[TakeContent(slot)];
	}
}

void UWidgetSwitcher::OnSlotRemoved(UPanelSlot* slot)
{
	RemoveContent(MyWidgetSwitcher, slot);
}

bool UWidgetSwitcher::RemoveChildAt(int32 Index)
{
	const UWidget* const shown = GetActiveWidget();
	const bool isRemoved = Super::RemoveChildAt(Index);
	const int32 stays = GetChildIndex(shown);
	UWidgetSwitcher::SetActiveWidgetIndex(stays == INDEX_NONE ? FMath::Min(ActiveWidgetIndex, Slots.Num() - 1) : stays);
	return isRemoved;
}

void UWidgetSwitcher::SetActiveWidgetIndex(int32 Index)
{
	if (Slots.IsValidIndex(Index))
	{
		ActiveWidgetIndex = Index;
		if (MyWidgetSwitcher)
		{
			MyWidgetSwitcher->SetActiveWidgetIndex(Index);
		}
	}
}

void UWidgetSwitcher::SetActiveWidget(UWidget* Widget)
{
	SetActiveWidgetIndex(GetChildIndex(Widget));
}

TSharedRef<SWidget> UScrollBox::RebuildWidget()
{
	MyScrollBox = SNew(SScrollBox);
	AddAllSlots();
	return MyScrollBox.ToSharedRef();
}

void UScrollBox::ReleaseSlateResources(bool releaseChildren)
{
	Super::ReleaseSlateResources(releaseChildren);
	MyScrollBox.Reset();
}

void UScrollBox::OnSlotAdded(UPanelSlot* slot)
{
	if (MyScrollBox)
	{
		MyScrollBox->AddSlot()[TakeContent(slot)];
	}
}

void UScrollBox::OnSlotRemoved(UPanelSlot* slot)
{
	RemoveContent(MyScrollBox, slot);
}

void UScrollBox::ScrollToEnd()
{
	if (MyScrollBox)
	{
		MyScrollBox->ScrollToEnd();
	}
}
