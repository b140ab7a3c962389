#include "Cheats/QPCheatManager.h"
#include "Framework/Application/SlateApplication.h"
#include "HAL/PlatformApplicationMisc.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "JoinedPlayers.h"
#include "ManyCheats.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "TemporaryFolder.h"
#include "UObject/Property.h"

// Players who may cheat find all cheats on one board, and run them with keys

namespace
{
	class CheatBoard : public FJoinedPlayersTest
	{
	protected:
		CheatBoard() : Ann(Join(TEXT("Ann"))), Hud(*GetController(Ann)->GetHUD<AQPHUD>()) {}
		~CheatBoard() override { Forget(); }

		/** Clears what the board remembers, also for other tests. */
		static void Forget()
		{
			UQPCheatManager* const defaults = GetMutableDefault<UQPCheatManager>();
			for (const TCHAR* const member : {TEXT("mLastRememberedFunctionSelections"), TEXT("mCheatBoardLastFilterValue")})
			{
				const FProperty* const remembered = defaults->GetClass()->FindPropertyByName(member);
				remembered->ClearValue(remembered->ContainerPtrToValuePtr<void>(defaults));
			}
		}
		void LetCheat()
		{
			Cast<AQPPlayerController>(FindOnServer(TEXT("Ann"))->GetOwner())->AddCheats(true);
			EXPECT_TRUE(Bench.StepUntil([&] { return GetController(Ann)->GetCheatManager() != nullptr; }));
		}
		void Toggle()
		{
			Ann.Do([&] { GetController(Ann)->ConsoleCommand(TEXT("Cheats")); });
			Bench.Step(2);
		}
		void Enter(const TCHAR* text = TEXT(""))
		{
			Ann.GetScreen().Type(text);
			Bench.Step(2);
			Ann.GetScreen().Tap(EKeys::Enter);
			Bench.Step(2);
		}

		const FTemporarySavedDir Saved;
		FNetMachine& Ann;
		AQPHUD& Hud;
	};
}

TEST_F(CheatBoard, RunsTheSelectedCheat)
{
	Toggle();
	EXPECT_FALSE(Hud.IsCheatBoardOpen()) << "Ann may not cheat";
	LetCheat();
	Toggle();
	ASSERT_TRUE(Hud.IsCheatBoardOpen());
	EXPECT_TRUE(GetController(Ann)->ShouldShowMouseCursor());

	// This cheat has no parameters. The filter finds it although a letter is missing.
	Enter(TEXT("hidden hd"));
	EXPECT_FALSE(Hud.GetHiddenHUDMode()) << "it is only selected";
	Enter();
	EXPECT_TRUE(Hud.GetHiddenHUDMode());
	Enter();
	EXPECT_FALSE(Hud.GetHiddenHUDMode());

	// This cheat asks for a text and a bool.
	for (int32 letter = 0; letter < 9; ++letter)
	{
		Ann.GetScreen().Tap(EKeys::BackSpace);
	}
	FPlatformApplicationMisc::ClipboardCopy(TEXT(""));
	Enter(TEXT("dump player coo"));
	Enter();
	Enter(TEXT("Quarry"));
	Enter(TEXT("true"));
	FString copied;
	FPlatformApplicationMisc::ClipboardPaste(copied);
	EXPECT_TRUE(copied.StartsWith(TEXT("BugItGo"))) << copied;

	// After the board is closed, everything works as before.
	Ann.GetScreen().Tap(EKeys::Escape);
	EXPECT_FALSE(Hud.IsCheatBoardOpen() || GetController(Ann)->ShouldShowMouseCursor());
	const FVector place = GetBody(Ann)->GetActorLocation();
	Ann.GetScreen().Press(EKeys::W);
	Bench.Step(16);
	Ann.GetScreen().Release(EKeys::W);
	EXPECT_GT(FVector::Dist2D(GetBody(Ann)->GetActorLocation(), place), 50.);

	// The board closes when the player loses the right to cheat.
	Toggle();
	EXPECT_TRUE(Hud.IsCheatBoardOpen());
	Cast<AQPPlayerController>(FindOnServer(TEXT("Ann"))->GetOwner())->OnAdminRightsRevoked();
	EXPECT_TRUE(Bench.StepUntil([&] { return !Hud.IsCheatBoardOpen(); }));
}

TEST_F(CheatBoard, AsksForEachParameter)
{
	LetCheat();
	UQPCheatManager* const manager = GetController(Ann)->GetCheatManager();
	UManyCheats* const cheats = NewObject<UManyCheats>(manager);
	manager->AddCheatManagerExtension(cheats);
	Toggle();
	Enter(TEXT("ask for actor"));
	Enter();
	EXPECT_EQ(cheats->Given, TEXT("")) << "it cannot be given";
	Toggle();
	Toggle();

	for (const TCHAR* const choice : {TEXT("ask much"), TEXT("iron plate"), TEXT("settling"), TEXT("liquid")})
	{
		Enter(choice);
		Enter();
	}
	Enter(TEXT("2.5"));
	Enter(TEXT("Red Berry"));
	EXPECT_EQ(cheats->Given, TEXT("Iron Plate Phase_Settling 2 2.5 RedBerry"));

	// The board remembers all values, even after it was closed.
	Toggle();
	Toggle();
	for (int32 choice = 0; choice < 4; ++choice)
	{
		Enter();
	}
	Enter(TEXT("7"));
	Enter();
	EXPECT_EQ(cheats->Given, TEXT("Iron Plate Phase_Settling 2 7.0 RedBerry"));

	// The keys that close the board also work in a text field.
	for (int32 choice = 0; choice < 4; ++choice)
	{
		Enter();
	}
	Ann.GetScreen().Press(EKeys::LeftAlt);
	Ann.GetScreen().Tap(EKeys::C);
	EXPECT_FALSE(Hud.IsCheatBoardOpen());
}

TEST_F(CheatBoard, OffersOnlyItemsThatPlayersCanCarry)
{
	const TSharedPtr<IQPCheatBoardParameterFilter> filter =
		GetDefault<UQPCheatManager>()->GlobalParameterFilter_ItemDescriptor().Filter;
	for (const auto& [item, isOffered] : {TPair<const TCHAR*, bool>{TEXT("Items/Desc_IronPlate"), true},
			 {TEXT("Equipment/Desc_Parachute"), true}, {TEXT("Pipes/Desc_Pipe"), false}, {TEXT("World/Desc_Hounds"), false},
			 {TEXT("World/Desc_Capsules"), false}, {TEXT("Items/Desc_Water"), false}})
	{
		EXPECT_EQ(filter->IsClassFilteredOut(LoadSample<UQPItemDescriptor>(item)), !isOffered) << FString(item);
	}
}

TEST_F(CheatBoard, OffersVehiclesThatNeedNoTrack)
{
	LetCheat();
	Toggle();
	Enter(TEXT("vehicle spawn"));
	Enter();
	ExpectOnScreen(Bench, Ann, TEXT("Build_Truck"));
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("EngineCar"))) << ReadScreen(Ann);
}
