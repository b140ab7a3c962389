#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "GameFramework/GameMode.h"
#include "GameFramework/HUD.h"
#include "TestPlayer.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(DebugTexts, AreDrawnOnTheHudAfterShowDebug)
{
	FTestWorld world({.GameMode = AGameMode::StaticClass()});
	FTestPlayer player(world);
	AHUD* const hud = player->GetHUD();
	ASSERT_TRUE(hud);
	world.Step();
	EXPECT_FALSE(hud->DebugCanvas);
	hud->ShowDebug(TEXT("Physics"));
	EXPECT_TRUE(FDebugDisplayInfo(hud->DebugDisplay, {}).IsDisplayOn(TEXT("Physics")));
	world.Step();
	ASSERT_TRUE(hud->DebugCanvas);
	const TArray<FCanvasText> texts = hud->DebugCanvas->GetTexts();
	ASSERT_GE(texts.Num(), 2);
	EXPECT_TRUE(texts[0].Text.Contains(player->GetViewTarget()->GetName()));
	EXPECT_GT(texts[1].Position.Y, texts[0].Position.Y);
	world.Step();
	EXPECT_EQ(hud->DebugCanvas->GetTexts().Num(), texts.Num());
	hud->ShowDebug();
	EXPECT_FALSE(hud->bShowDebugInfo);
	world.Step();
	EXPECT_FALSE(hud->DebugCanvas);
}

TEST(OnScreenMessages, DisappearAfterTheirDisplayTime)
{
	FTestWorld world;
	GEngine->ClearOnScreenDebugMessages();
	const auto shown = [] { return FString::Join(GEngine->GetOnScreenDebugMessages(), TEXT(", ")); };
	GEngine->AddOnScreenDebugMessage(7, 1.f, FColor::White, TEXT("saving"));
	GEngine->AddOnScreenDebugMessage(-1, 0.25f, FColor::White, TEXT("short"));
	GEngine->AddOnScreenDebugMessage(-1, -1.f, FColor::White, TEXT("once"), false);
	GEngine->AddOnScreenDebugMessage(7, 1.f, FColor::White, TEXT("saved"));
	EXPECT_EQ(shown(), TEXT("short, saved, once"));
	world.Step(0.125f);
	EXPECT_EQ(shown(), TEXT("short, saved"));
	world.Step(0.125f);
	EXPECT_EQ(shown(), TEXT("saved"));
	world.Step(1.f);
	EXPECT_EQ(shown(), TEXT(""));
}
