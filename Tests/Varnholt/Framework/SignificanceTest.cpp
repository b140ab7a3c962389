#include "Components/SceneComponent.h"
#include "FactoryTick/QPSignificanceManager.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "FrameworkTypes.h"
#include "GameFramework/GameMode.h"
#include "GameFramework/Pawn.h"
#include "SignificanceManager.h"
#include "TestPlayer.h"
#include "TestScreen.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

ANoticedActor::ANoticedActor()
{
	PrimaryActorTick.bCanEverTick = true;
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
}

namespace
{
	using FLibrary = UQPBlueprintFunctionLibrary;

	/** A player walks past things, and the significance manager notifies them. */
	class Significance : public testing::Test
	{
	protected:
		Significance() : World({.GameMode = AGameMode::StaticClass()}), Player(World) {}

		void Go(double x)
		{
			Player->GetPawn()->SetActorLocation(FVector(x, 0, 0));
			World.Step();
		}

		FTestScreen Screen;
		FTestWorld World;
		FTestPlayer Player;
	};
}

TEST_F(Significance, IsGainedAndLostAtTheRightDistance)
{
	// Actors with their own range keep it. Others get the nearest of the common ranges.
	const struct
	{
		float Range;
		float Desired;
		EQPSignificanceType Type;
		double Reach;
	} cases[] = {
		{0, 12000, EQPSignificanceType::LowGainSignificance, 8000},
		{0, 12001, EQPSignificanceType::MidGainSignificance, 16000},
		{0, 30000, EQPSignificanceType::HighGainSignificance, 24000},
		{3000, 30000, EQPSignificanceType::CustomGainSignificance, 3000},
	};
	for (const auto& [range, desired, type, reach] : cases)
	{
		SCOPED_TRACE(reach);
		Go(0);
		ANoticedActor* const actor = World.Spawn<ANoticedActor>(FVector(100000, 0, 0));
		actor->Range = range;
		EXPECT_EQ(UQPSignificanceManager::GetClosestGainSignificanceData(actor, desired).SignificanceType, type);
		FLibrary::AddGainSignificanceObjectToSignificanceManager(actor, actor, desired);
		EXPECT_TRUE(actor->IsSetUp);
		World.Step();
		EXPECT_EQ(actor->News, TEXT("-")) << "everybody hears at once how it stands";
		Go(100000 - reach - 100);
		EXPECT_EQ(actor->News, TEXT("-"));
		Go(100000 - reach * 0.97);
		Go(100000);
		EXPECT_EQ(actor->News, TEXT("-+"));
		Go(0);
		EXPECT_EQ(actor->News, TEXT("-+-"));
		FLibrary::RemoveGainSignificanceObjectFromSignificanceManager(actor, actor);
		Go(100000);
		EXPECT_EQ(actor->News, TEXT("-+-"));
	}
}

TEST_F(Significance, SlowsDownWhatIsFarAway)
{
	ANoticedActor* const actor = World.Spawn<ANoticedActor>();
	FLibrary::AddGenericTickObjectToSignificanceManager(actor, actor);
	for (const auto& [x, interval] :
		{TPair<double, float>{0, 0.f}, {5000, 0.03f}, {7000, 0.1f}, {8000, 0.3f}, {20000, 0.5f}, {9900, 0.5f}, {100, 0.f}})
	{
		Go(x);
		EXPECT_FLOAT_EQ(actor->GetActorTickInterval(), interval) << x;
	}
}

TEST_F(Significance, IsPermanentIfTheManagerIsDisabled)
{
	ANoticedActor* const actor = World.Spawn<ANoticedActor>(FVector(1e6, 0, 0));
	FLibrary::GetSignificanceManager(World)->mIsEnabled = false;
	FLibrary::AddFactoryObjectToSignificanceManager(actor, actor);
	FLibrary::RemoveFactoryObjectFromSignificanceManager(actor, actor);
	FLibrary::AddFactoryObjectToSignificanceManager(actor, World.Spawn<AActor>());
	FLibrary::AddFactoryObjectToSignificanceManager(actor, nullptr);
	World.Step();
	EXPECT_EQ(actor->News, TEXT("+"));
}

TEST_F(Significance, ServerConsidersAllPlayers)
{
	FTestPlayer other(World);
	ANoticedActor* const actor = World.Spawn<ANoticedActor>(FVector(20000, 0, 0));
	ANoticedActor* const gone = World.Spawn<ANoticedActor>(FVector(20000, 0, 0));
	FLibrary::AddToServerSideSignificanceOctTree(actor);
	FLibrary::AddToServerSideSignificanceOctTree(gone);
	Go(0);
	EXPECT_EQ(actor->NetNews, TEXT(""));
	Go(15000);
	EXPECT_EQ(actor->NetNews, TEXT("+")) << "contact is enough";
	other->GetPawn()->SetActorLocation(FVector(20000, 0, 0));
	World.Step();
	gone->Destroy();
	Go(0);
	EXPECT_EQ(actor->NetNews, TEXT("+")) << "the other one is still there";
	other->GetPawn()->SetActorLocation(FVector(17600, 0, 0));
	World.Step();
	other->GetPawn()->SetActorLocation(FVector(14999, 0, 0));
	World.Step();
	EXPECT_EQ(actor->NetNews, TEXT("+-"));
	FLibrary::RemoveFromServerSideSignificanceOctTree(actor);
	Go(20000);
	EXPECT_EQ(actor->NetNews, TEXT("+-"));
}
