#include "Blueprint/UserWidgetPool.h"
#include "Blueprint/WidgetBlueprintLibrary.h"
#include "Blueprint/WidgetTree.h"
#include "Components/Button.h"
#include "Components/InputComponent.h"
#include "Components/NamedSlot.h"
#include "Components/TextBlock.h"
#include "Components/VerticalBox.h"
#include "Components/VerticalBoxSlot.h"
#include "Components/WidgetComponent.h"
#include "Components/WidgetSwitcher.h"
#include "ContentBench.h"
#include "Engine/GameInstance.h"
#include "Engine/GameViewportClient.h"
#include "Engine/LocalPlayer.h"
#include "Framework/Application/SlateApplication.h"
#include "GameFramework/GameMode.h"
#include "GameFramework/InputMode.h"
#include "GameFramework/PlayerInput.h"
#include "Rooted.h"
#include "SampleModel.h"
#include "TestPlayer.h"
#include "TestScreen.h"
#include "TestWorld.h"
#include "UObject/GarbageCollection.h"
#include "View/MVVMView.h"
#include "Widgets/Input/SButton.h"
#include "Widgets/SBoxPanel.h"
#include "WidgetTypes.h"

#include <gtest/gtest.h>

namespace
{
	class UserWidgets : public testing::Test
	{
	protected:
		UserWidgets() : World(MakeUnique<FTestWorld>(FTestWorld::FOptions{.GameMode = AGameMode::StaticClass()})), Player(*World)
		{
			FWidgetDiary::Take();
		}
		UDiaryWidget* MakeWidget(const TCHAR* name, UObject* owner = nullptr)
		{
			return CreateWidget<UDiaryWidget>(owner ? owner : *World, UDiaryWidget::StaticClass(), name);
		}
		/** Creates a widget with another one in a box. */
		UDiaryWidget* MakeMenu()
		{
			UDiaryWidget* const menu = MakeWidget(TEXT("Menu"));
			UVerticalBox* const box = menu->WidgetTree->ConstructWidget<UVerticalBox>();
			menu->WidgetTree->RootWidget = box;
			box->AddChild(MakeWidget(TEXT("Part"), menu));
			return menu;
		}

		FTestScreen Screen;
		TUniquePtr<FTestWorld> World;
		FTestPlayer Player;
	};
}

TEST_F(UserWidgets, AreConstructedAndTickOnlyOnScreen)
{
	UDiaryWidget* const menu = MakeMenu();
	{
		// Nothing else refers to the menu before it is on the screen.
		const TRooted<UDiaryWidget> held(menu);
		menu->TakeWidget();
		World->Step();
		EXPECT_EQ(FWidgetDiary::Take(), TEXT("Menu made, Part made"));
		menu->AddToViewport();
	}
	EXPECT_TRUE(menu->IsInViewport());
	CollectGarbage();
	World->Step();
	EXPECT_EQ(FWidgetDiary::Take(), TEXT("Part came, Menu came, Part ticked, Menu ticked"));

	menu->SetVisibility(ESlateVisibility::Collapsed);
	World->Step();
	EXPECT_EQ(FWidgetDiary::Take(), TEXT(""));

	// Removes a part and adds it again, and then the whole widget.
	UVerticalBox* const box = Cast<UVerticalBox>(menu->GetRootWidget());
	UWidget* const part = box->GetChildAt(0);
	part->RemoveFromParent();
	EXPECT_FALSE(box->GetChildAt(0));
	box->AddChild(part);
	EXPECT_EQ(FWidgetDiary::Take(), TEXT("Part left, Part came"));
	menu->RemoveFromParent();
	EXPECT_FALSE(menu->IsInViewport());
	menu->AddToViewport();
	EXPECT_EQ(FWidgetDiary::Take(), TEXT("Menu left, Part left, Part came, Menu came"));
}

TEST_F(UserWidgets, AreDestroyedWithTheirWorld)
{
	const TWeakObjectPtr<UDiaryWidget> menu = MakeMenu();
	menu->AddToViewport();
	FWidgetDiary::Take();
	Player.LogOut();
	World.Reset();
	EXPECT_EQ(FWidgetDiary::Take(), TEXT("Menu left, Part left"));
	EXPECT_FALSE(menu.IsValid());
}

TEST_F(UserWidgets, AreOwnedByTheLocalPlayer)
{
	APlayerController* const player = Player.Get();
	UDiaryWidget* const menu = MakeMenu();
	for (UObject* const owner : std::initializer_list<UObject*>{player, *World, &World->GetGameInstance(), menu})
	{
		UUserWidget* const widget = CreateWidget(owner, UDiaryWidget::StaticClass());
		ASSERT_TRUE(widget) << owner->GetName();
		EXPECT_EQ(widget->GetOwningPlayer(), player) << owner->GetName();
		EXPECT_EQ(widget->GetWorld(), *World) << owner->GetName();
	}
	EXPECT_EQ(menu->GetRootWidget()->GetOwningPlayer(), player);

	EXPECT_FALSE(CreateWidget(nullptr, UDiaryWidget::StaticClass()));
	EXPECT_FALSE(CreateWidget(player, nullptr));
	EXPECT_FALSE(CreateWidget(player, UUserWidget::StaticClass()));
	FTestPlayer remote(*World, {.Remote = true});
	EXPECT_FALSE(CreateWidget(remote.Get(), UDiaryWidget::StaticClass()));

	// This widget is created before the world has a player.
	FTestWorld other({.GameMode = AGameMode::StaticClass()});
	UDiaryWidget* const early = MakeWidget(TEXT("Early"), other);
	EXPECT_FALSE(early->GetOwningPlayer());
	FTestPlayer late(other);
	EXPECT_EQ(early->GetOwningPlayer(), late.Get());

	TArray<UUserWidget*> found;
	menu->AddToViewport();
	UWidgetBlueprintLibrary::GetAllWidgetsOfClass(*World, found, UDiaryWidget::StaticClass(), true);
	EXPECT_EQ(found, TArray<UUserWidget*>({menu}));
	UWidgetBlueprintLibrary::GetAllWidgetsOfClass(*World, found, UDiaryWidget::StaticClass(), false);
	EXPECT_EQ(found.Num(), 6);
	EXPECT_EQ(found[0], menu);
}

TEST_F(UserWidgets, ReceiveInputActionsBeforeTheirPlayer)
{
	FInputActionKeyMapping mapping;
	mapping.ActionName = TEXT("Use");
	mapping.Key = EKeys::E;
	Player->PlayerInput->ActionMappings.Add(mapping);
	int32 heardBelow = 0;
	FInputActionBinding below(TEXT("Use"), IE_Pressed);
	below.ActionDelegate.BindLambda([&heardBelow](FKey) { ++heardBelow; });
	Player->InputComponent->AddActionBinding(below);

	UDiaryWidget* const menu = MakeWidget(TEXT("Menu"));
	menu->AddToViewport();
	FOnInputAction callback;
	callback.BindUFunction(menu, TEXT("HearAction"));
	const auto press = [&]
	{
		FWidgetDiary::Take();
		Screen.Tap(EKeys::E);
		World->Step();
		return FWidgetDiary::Take();
	};
	menu->ListenForInputAction(TEXT("Use"), IE_Pressed, true, callback);
	EXPECT_EQ(press(), TEXT("Menu heard, Menu ticked"));
	EXPECT_EQ(heardBelow, 0);
	menu->RemoveFromParent();
	EXPECT_EQ(press(), TEXT(""));
	EXPECT_EQ(heardBelow, 1);
}

TEST_F(UserWidgets, ReleasedWidgetsAreReusedFromThePool)
{
	UDiaryWidget* const menu = MakeWidget(TEXT("Menu"));
	FUserWidgetPool pool(*menu);
	UUserWidget* const first = pool.GetOrCreateInstance(UDiaryWidget::StaticClass());
	const TSharedPtr<SWidget> slate = first->GetCachedWidget();
	EXPECT_NE(pool.GetOrCreateInstance(UDiaryWidget::StaticClass()), first);
	first->AddToViewport();
	first->RemoveFromParent();
	pool.Release(first);
	EXPECT_EQ(pool.GetOrCreateInstance(UDiaryWidget::StaticClass()), first);
	EXPECT_EQ(first->GetCachedWidget(), slate);
}

TEST_F(UserWidgets, AreDestroyedWithTheirWidgetComponent)
{
	AActor* const sign = World->Spawn<AActor>();
	UWidgetComponent* const component = NewObject<UWidgetComponent>(sign);
	component->SetWidgetClass(UDiaryWidget::StaticClass());
	EXPECT_FALSE(component->GetUserWidgetObject());
	FWidgetDiary::Take();
	component->RegisterComponent();
	const TWeakObjectPtr<UUserWidget> widget = component->GetUserWidgetObject();
	ASSERT_TRUE(widget.IsValid());
	EXPECT_EQ(FWidgetDiary::Take().Replace(*widget->GetName(), TEXT("Sign")), TEXT("Sign made, Sign came"));
	EXPECT_TRUE(widget->IsConstructed());
	EXPECT_EQ(widget->GetOwningPlayer(), Player.Get());
	sign->Destroy();
	EXPECT_FALSE(widget->IsConstructed());
	CollectGarbage();
	EXPECT_FALSE(widget.IsValid());
}

// Panels

TEST_F(UserWidgets, PanelSlotsKeepTheirPaddingWhenContentMoves)
{
	UDiaryWidget* const menu = MakeWidget(TEXT("Menu"));
	UVerticalBox* const box = menu->WidgetTree->ConstructWidget<UVerticalBox>();
	menu->WidgetTree->RootWidget = box;
	UTextBlock* const texts[] = {NewObject<UTextBlock>(menu->WidgetTree), NewObject<UTextBlock>(menu->WidgetTree)};
	for (UTextBlock* const text : texts)
	{
		box->AddChild(text);
	}
	UVerticalBoxSlot* const top = CastChecked<UVerticalBoxSlot>(texts[0]->Slot.Get());
	top->Padding = FMargin(8.f);
	menu->AddToViewport();
	SVerticalBox& slate = static_cast<SVerticalBox&>(*box->GetCachedWidget());
	ASSERT_EQ(slate.NumSlots(), 2);
	EXPECT_EQ(slate.GetSlot(0).GetPadding(), FMargin(8.f));

	slate.RemoveSlot(texts[1]->GetCachedWidget().ToSharedRef());
	top->Content = texts[1];
	top->BuildSlot(StaticCastSharedRef<SVerticalBox>(slate.AsShared()));
	EXPECT_EQ(slate.GetSlot(1).GetWidget(), texts[1]->TakeWidget());
	EXPECT_EQ(slate.GetSlot(1).GetPadding(), FMargin(8.f));

	EXPECT_FALSE(box->AddChild(nullptr));
	EXPECT_FALSE(box->RemoveChildAt(2));
	EXPECT_FALSE(box->GetChildAt(-1));
	UNamedSlot* const hole = NewObject<UNamedSlot>(menu->WidgetTree);
	EXPECT_TRUE(hole->AddChild(NewObject<UTextBlock>(menu->WidgetTree)));
	EXPECT_FALSE(hole->AddChild(NewObject<UTextBlock>(menu->WidgetTree)));
}

TEST_F(UserWidgets, ShowOnePageOfASwitcher)
{
	UDiaryWidget* const menu = MakeWidget(TEXT("Menu"));
	UWidgetSwitcher* const switcher = menu->WidgetTree->ConstructWidget<UWidgetSwitcher>();
	menu->WidgetTree->RootWidget = switcher;
	UButton* const pages[] = {NewObject<UButton>(menu->WidgetTree), NewObject<UButton>(menu->WidgetTree)};
	switcher->AddChild(pages[0]);
	switcher->AddChild(pages[1]);
	menu->AddToViewport();
	pages[1]->SetFocus();
	EXPECT_FALSE(pages[1]->HasKeyboardFocus());
	switcher->SetActiveWidget(pages[1]);
	pages[1]->SetFocus();
	EXPECT_TRUE(pages[1]->HasKeyboardFocus());
	EXPECT_TRUE(menu->HasFocusedDescendants());
	for (const int32 outside : {-1, 2, 1000})
	{
		switcher->SetActiveWidgetIndex(outside);
		EXPECT_EQ(switcher->GetActiveWidget(), pages[1]);
	}
	switcher->AddChild(NewObject<UButton>(menu->WidgetTree));
	switcher->RemoveChildAt(0);
	EXPECT_EQ(switcher->GetActiveWidget(), pages[1]);
	EXPECT_TRUE(pages[1]->HasKeyboardFocus());
	switcher->RemoveChildAt(0);
	EXPECT_EQ(switcher->GetActiveWidget(), switcher->GetChildAt(0));
}

TEST_F(UserWidgets, CustomNavigationRulesMoveTheFocus)
{
	FSlateApplication::Get().GetNavigationConfig()->bKeyNavigation = true;
	UDiaryWidget* const widgets[] = {MakeWidget(TEXT("A")), MakeWidget(TEXT("B"))};
	for (UDiaryWidget* const widget : widgets)
	{
		widget->SetFocusable();
		widget->AddToViewport();
	}
	FCustomWidgetNavigationDelegate rule;
	rule.BindUFunction(widgets[0], TEXT("ChooseNext"));
	widgets[0]->SetNavigationRuleCustomBoundary(EUINavigation::Down, rule);
	widgets[0]->SetKeyboardFocus();
	Screen.Tap(EKeys::Down);
	EXPECT_TRUE(widgets[0]->HasKeyboardFocus());
	widgets[0]->Next = widgets[1];
	Screen.Tap(EKeys::Down);
	EXPECT_TRUE(widgets[1]->HasKeyboardFocus());
}

TEST_F(UserWidgets, ShowObjectsInAList)
{
	UDiaryWidget* const menu = MakeWidget(TEXT("Menu"));
	USampleListView* const list = menu->WidgetTree->ConstructWidget<USampleListView>();
	menu->WidgetTree->RootWidget = list;
	TArray<UObject*> items;
	for (int32 index = 0; index < 5; ++index)
	{
		items.Add(NewObject<USampleModel>(menu));
	}
	list->SetListItems(items);
	menu->AddToViewport();
	EXPECT_FALSE(list->GetEntryWidgetFromItem(items[0]));
	World->Step();
	UEntryWidget* const entry = Cast<UEntryWidget>(list->GetEntryWidgetFromItem(items[4]));
	ASSERT_TRUE(entry);
	EXPECT_EQ(entry->Item, items[4]);
	EXPECT_TRUE(entry->IsConstructed());

	Screen.Click(entry->GetCachedWidget());
	EXPECT_EQ(list->GetSelectedItem(), items[4]);

	// Items that leave the list are no longer selected, and their rows are destroyed.
	list->ClearListItems();
	EXPECT_FALSE(list->GetSelectedItem());
	World->Step();
	CollectGarbage();
	EXPECT_FALSE(list->GetSelectedItem());
	TArray<UUserWidget*> entries;
	UWidgetBlueprintLibrary::GetAllWidgetsOfClass(*World, entries, UEntryWidget::StaticClass(), false);
	EXPECT_EQ(entries.Num(), 0);
}

TEST_F(UserWidgets, GetTheFocusWhenShownAndLoseItWhenRemoved)
{
	TSharedPtr<SButton> field;
	const TSharedRef<SVerticalBox> board = SNew(SVerticalBox) + SVerticalBox::Slot()[SAssignNew(field, SButton)];
	UGameViewportClient* const viewport = (*World)->GetGameViewport();
	int32 changes = 0;
	FSlateApplication::Get().OnFocusChanging().AddLambda([&changes](const auto&...) { ++changes; });
	for (int32 time = 0; time < 2; ++time)
	{
		// The focus is requested before the widget is shown.
		Player->SetInputMode(FInputModeUIOnly().SetWidgetToFocus(field));
		Player->GetLocalPlayer()->GetSlateUser()->SetFocus(field.ToSharedRef());
		viewport->AddViewportWidgetContent(board, 10);
		World->Step();
		EXPECT_TRUE(field->HasKeyboardFocus());
		viewport->RemoveViewportWidgetContent(board);
		EXPECT_FALSE(field->HasKeyboardFocus());
		World->Step();
		EXPECT_TRUE(viewport->Viewport.HasFocus());
	}
	EXPECT_EQ(changes, 4);
}

TEST_F(UserWidgets, KnowWhetherTheMouseIsOverThem)
{
	UDiaryWidget* const menu = MakeMenu();
	menu->AddToViewport();
	UWidget* const part = Cast<UVerticalBox>(menu->GetRootWidget())->GetChildAt(0);
	FWidgetDiary::Take();
	Screen.PointAt(part->GetCachedWidget());
	Screen.PointAt(menu->GetCachedWidget());
	EXPECT_EQ(FWidgetDiary::Take(), TEXT("Menu entered, Part entered, Part free"));
	// With a gamepad, there is no pointer over a widget.
	FSlateApplication::Get().SetMouseHoverEventsEnabled(false);
	EXPECT_EQ(FWidgetDiary::Take(), TEXT("Menu free"));
}

TEST_F(UserWidgets, CanBeDefinedInContentFiles)
{
	const FContentFolder content(TEXT("/WidgetTest/"));
	content.Write(TEXT("Menus.json"), R"({ "Menu_Main": {
		"parent": "DiaryWidget",
		"Extensions": [{ "class": "MVVMView" }],
		"WidgetTree": { "RootWidget": { "class": "VerticalBox", "Slots": [
			{ "class": "VerticalBoxSlot", "Padding": { "Top": 4 },
			  "Content": { "class": "Button", "objectName": "Start", "Slots": [{ "Content": { "class": "TextBlock", "Text": "Go" } }] } },
			{ "class": "VerticalBoxSlot", "Content": { "class": "DiaryWidget", "objectName": "Inner" } }
		] } }
	} })");
	UClass* const type = LoadClass<UUserWidget>(nullptr, TEXT("/WidgetTest/Menu_Main.Menu_Main_C"));
	ASSERT_TRUE(type);
	UUserWidget* const menu = CreateWidget(Player.Get(), type);
	UButton* const start = menu->WidgetTree->FindWidget<UButton>(TEXT("Start"));
	ASSERT_TRUE(start);
	EXPECT_TRUE(start->IsIn(menu));
	EXPECT_EQ(start->GetParent(), menu->GetRootWidget());
	EXPECT_EQ(CastChecked<UVerticalBoxSlot>(start->Slot.Get())->Padding.Top, 4.f);
	EXPECT_EQ(CastChecked<UTextBlock>(start->GetContent())->GetText().ToString(), TEXT("Go"));
	menu->AddToViewport();
	EXPECT_TRUE(menu->WidgetTree->FindWidget<UDiaryWidget>(TEXT("Inner"))->IsConstructed());

	// Two widgets of this class share no parts.
	UUserWidget* const other = CreateWidget(Player.Get(), type);
	EXPECT_NE(other->WidgetTree->FindWidget(TEXT("Start")), start);

	USampleModel* const model = NewObject<USampleModel>(menu);
	UMVVMView* const view = menu->GetExtension<UMVVMView>();
	ASSERT_TRUE(view);
	EXPECT_TRUE(view->SetViewModel(TEXT("Session"), model));
	EXPECT_EQ(view->GetViewModel(TEXT("Session")).GetObject(), model);
	EXPECT_FALSE(other->GetExtension<UMVVMView>()->GetViewModel(TEXT("Session")).GetObject());
}
