#include "Blueprint/UserWidget.h"
#include "Components/TextBlock.h"
#include "Engine/Engine.h"
#include "EngineUtils.h"
#include "Equipment/QPHealthComponent.h"
#include "Interface/QPHUD.h"
#include "JoinedPlayers.h"
#include "Recipes/QPRecipe.h"
#include "Storage/QPBuildableStorage.h"

// What players see in front of the world while they have a body.

namespace
{
	class Display : public FJoinedPlayersTest
	{
	protected:
		Display() : FJoinedPlayersTest(TEXT("Camp")) {}

		AQPHUD* GetHUD() const { return GetController(Ann)->GetHUD<AQPHUD>(); }
		bool Shows(ECrosshairState state)
		{
			return Bench.StepUntil([&] { return GetHUD()->GetCrosshairState() == state; });
		}
		FString Read(const TCHAR* name) const
		{
			const UUserWidget* const display = GetHUD() ? GetHUD()->GetPawnHUD() : nullptr;
			const UTextBlock* const text = display ? Cast<UTextBlock>(display->GetWidgetFromName(name)) : nullptr;
			return text ? text->GetText().ToString() : FString(TEXT("nothing"));
		}

		FNetMachine& Ann = Join(TEXT("Ann"));
	};
}

TEST_F(Display, TellsWhatPlayersLookAtAndHold)
{
	EXPECT_TRUE(Bench.StepUntil([&] { return Read(TEXT("Health")) == TEXT("100"); }));
	EXPECT_TRUE(Shows(ECrosshairState::ECS_Default));
	AQPCharacterPlayer* const onServer = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	for (const AQPBuildableStorage* const storage : TActorRange<AQPBuildableStorage>(Bench.Server))
	{
		if (storage->GetName() == TEXT("Container"))
		{
			onServer->SetActorLocation(storage->GetActorLocation() + FVector(300, 0, 100));
			Bench.Step(8);
			const FVector goal = storage->GetComponentsBoundingBox().GetCenter();
			GetController(Ann)->SetControlRotation((goal - GetBody(Ann)->GetPawnViewLocation()).Rotation());
		}
	}
	EXPECT_TRUE(Shows(ECrosshairState::ECS_GeneralUse));
	EXPECT_NE(Read(TEXT("LookedAt")), FString());

	Ann.Do([this] { GetBody(Ann)->DebugBuildablesInFrustum(); });
	EXPECT_GT(FCString::Atoi(*GEngine->GetOnScreenDebugMessages()[0]), 0) << "developers count what is in view";

	GetBody(Ann)->HotKeyDismantle();
	EXPECT_TRUE(Shows(ECrosshairState::ECS_Dismantle));
	GetBody(Ann)->HotKeyRecipe(LoadClass<UQPRecipe>(nullptr, TEXT("/Game/Recipes/Recipe_BuildLowPole.Recipe_BuildLowPole_C")));
	EXPECT_TRUE(Shows(ECrosshairState::ECS_Build));
	GetBody(Ann)->UnequipBuildGun();
	EXPECT_TRUE(Shows(ECrosshairState::ECS_GeneralUse));

	// Each body has its own.
	const UUserWidget* const first = GetHUD()->GetPawnHUD();
	onServer->GetHealthComponent()->Kill();
	EXPECT_TRUE(Bench.StepUntil([&] { return Read(TEXT("Health")) == TEXT("0"); }));
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(Ann)->IsAliveAndWell(); }));
	Bench.Step(8);
	Ann.GetScreen().Tap(EKeys::E);
	EXPECT_TRUE(Bench.StepUntil([&] { return Read(TEXT("Health")) == TEXT("50"); })) << "the next one";
	EXPECT_NE(GetHUD()->GetPawnHUD(), first);
	EXPECT_TRUE(GetHUD()->GetPawnHUD()->GetParent());
	EXPECT_FALSE(first->GetParent());
}
