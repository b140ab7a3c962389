#pragma once

#include "Blueprint/WidgetTree.h"
#include "Components/Button.h"
#include "Components/VerticalBox.h"
#include "Framework/Application/SlateApplication.h"
#include "GameFramework/GameMode.h"
#include "HAL/IConsoleManager.h"
#include "HintWidgets.h"
#include "TestPlayer.h"
#include "TestScreen.h"
#include "TestWorld.h"
#include "Widgets/SWidget.h"

#include <gtest/gtest.h>

/** A screen with one widget, which is a box for the widgets of the test. */
class FWidgetsTest : public testing::Test
{
protected:
	FWidgetsTest() : World({.GameMode = AGameMode::StaticClass()}), Player(World)
	{
		Screen = Make<UHintingWidget>();
		Box = Screen->WidgetTree->ConstructWidget<UVerticalBox>();
		Screen->WidgetTree->RootWidget = Box;
		Screen->AddToViewport();
		Listener = NewObject<UWidgetListener>(Screen);
		Listener->AddToRoot();
		// Both the keyboard and the gamepad can navigate.
		IConsoleManager::Get().FindConsoleVariable(TEXT("qp.ForceMouseAndKeyboardDeviceType"))->Set(false);
		IConsoleManager::Get().FindConsoleVariable(TEXT("ZRT.TabAndKeyNavigation"))->Set(true);
	}
	~FWidgetsTest() override { Listener->RemoveFromRoot(); }
	template <typename T>
	T* Make() const
	{
		return CreateWidget<T>(Player.Get(), T::StaticClass());
	}
	template <typename T>
	T* Add() const
	{
		T* const widget = Screen->WidgetTree->ConstructWidget<T>();
		Box->AddChild(widget);
		return widget;
	}
	UButton* AddButton(double x, double y, double width = 10, double height = 10) const
	{
		UButton* const button = Add<UButton>();
		const FGeometry place = FGeometry::MakeRoot(FVector2D(width, height), FSlateRenderTransform(FVector2D(x, y)));
		button->TakeWidget()->SetGeometry(place, place);
		return button;
	}
	FString TakeHeard() const { return Exchange(Listener->Heard, FString()); }

	FTestScreen Keys;
	FTestWorld World;
	FTestPlayer Player;
	UHintingWidget* Screen = nullptr;
	UVerticalBox* Box = nullptr;
	UWidgetListener* Listener = nullptr;
};
