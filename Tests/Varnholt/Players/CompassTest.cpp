#include "EngineUtils.h"
#include "Interface/QPHUD.h"
#include "JoinedPlayers.h"
#include "Map/QPActorRepresentation.h"
#include "Resources/QPResourceNodeBase.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "Storage/QPCrate.h"
#include "Vehicles/QPWheeledVehicle.h"

// Each player's compass shows the directions of the world and what is on the map.

namespace
{
	class Compass : public FJoinedPlayersTest
	{
	protected:
		Compass() : FJoinedPlayersTest(TEXT("Camp")) {}

		AQPHUD* GetHUD() const { return GetController(*Ann)->GetHUD<AQPHUD>(); }
		/** Entry on Ann's compass for a server actor. Null if there is none. */
		const FCompassEntry* Find(const AActor* onServer)
		{
			const AActor* const copy = Bench.FindCopy(*Ann, const_cast<AActor*>(onServer));
			return GetHUD()->GetCompassEntries().FindByPredicate([copy](const FCompassEntry& entry)
				{ return copy && entry.RepresentingActor && entry.RepresentingActor->GetRealActor() == copy; });
		}
		AActor* GetBodyOnServer(const TCHAR* name) const { return FindOnServer(name)->GetPawn(); }
		/** Moves Ben far away, this many degrees to the right of Ann's view. Returns his compass entry. */
		const FCompassEntry& Place(double degrees)
		{
			GetController(*Ann)->SetControlRotation(FRotator::ZeroRotator);
			const FVector way = FRotator(0, degrees, 0).RotateVector(FVector(5000, 0, 0));
			GetBodyOnServer(TEXT("Ben"))->SetActorLocation(GetBodyOnServer(TEXT("Ann"))->GetActorLocation() + way);
			Bench.Settle(16);
			return *Find(GetBodyOnServer(TEXT("Ben")));
		}

		FNetMachine* Ann = &Join(TEXT("Ann"));
		void SetUp() override { Join(TEXT("Ben")); }
	};
}

TEST_F(Compass, ShowsMarksInTheRightDirection)
{
	ASSERT_TRUE(Bench.StepUntil([&] { return Find(GetBodyOnServer(TEXT("Ben"))) != nullptr; }));
	struct FCase
	{
		double Degrees;
		float Offset;
		float Alpha;
		bool IsNamed;
	};
	for (const FCase& each : {FCase{0, 0.5f, 1.f, true}, {25, 0.75f, 1.f, false}, {-40, 0.1f, 0.739f, false},
			 {50, 1.f, 0.f, false}, {180, 2.3f, 0.f, false}})
	{
		SCOPED_TRACE(each.Degrees);
		const FCompassEntry& mark = Place(each.Degrees);
		EXPECT_NEAR(mark.Alpha, each.Alpha, 0.01f);
		EXPECT_EQ(mark.bShouldShowName, each.IsNamed);
		EXPECT_TRUE(!each.IsNamed || mark.TextSize.X > 0.f) << "the strip draws it";
		if (each.Alpha > 0.f)
		{
			EXPECT_NEAR(mark.Offset, each.Offset, 0.01f);
		}
	}
}

TEST_F(Compass, ObeysItsFilterAndUpdatesWithTheMap)
{
	const AActor* const ben = GetBodyOnServer(TEXT("Ben"));
	ASSERT_TRUE(Bench.StepUntil([&] { return Find(ben) != nullptr; }));
	Place(0);
	GetState(*Ann)->SetCompassFilter(ERepresentationType::RT_Player, false);
	Bench.Step(2);
	EXPECT_EQ(Find(ben)->Alpha, 0.f);

	// Ann returns. Her client receives Ben's data before it knows which player she is.
	const AQPPlayerState* const ann = FindOnServer(TEXT("Ann"));
	Bench.RemoveClient(*Ann);
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Ann")); }, 200));
	Ann = &Bench.StartClient(TEXT("?Name=Ann"));
	EXPECT_TRUE(Bench.StepUntil([&] { return Ann->GetWorld() && Bench.GetConnection(*Ann); }));
	Bench.HoldActor(*Ann, ann);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetController(*Ann) && GetHUD() && Find(ben); }));
	EXPECT_FALSE(GetState(*Ann));
	Bench.HoldActor(*Ann, ann, false);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetState(*Ann) && GetBody(*Ann) && !GetController(*Ann)->IsRespawning(); }));
	Place(0);
	EXPECT_EQ(Find(ben)->Alpha, 0.f) << "the wish comes back with its player";
	GetState(*Ann)->SetCompassFilter(ERepresentationType::RT_Player, true);
	Bench.Step(2);
	EXPECT_EQ(Find(ben)->Alpha, 1.f);

	const int32 numMarks = GetHUD()->GetCompassEntries().Num();
	AQPCrate* const crate = Bench.Server->SpawnActor<AQPCrate>(
		LoadSample<AQPCrate>(TEXT("World/Crate_Items")), FVector(0, 0, 100), FRotator::ZeroRotator);
	crate->AddAsRepresentation();
	EXPECT_TRUE(Bench.StepUntil([&] { return GetHUD()->GetCompassEntries().Num() == numMarks + 1; }));
	EXPECT_TRUE(GetHUD()->GetCompassEntries().Last().Brush.GetResourceObject()) << "content has a material for it";
	crate->Destroy();
	EXPECT_TRUE(Bench.StepUntil([&] { return GetHUD()->GetCompassEntries().Num() == numMarks; }));

	// Only Ann sees what she has scanned.
	AQPResourceNodeBase* const node = *TActorIterator<AQPResourceNodeBase>(Ann->GetWorld());
	ASSERT_TRUE(node);
	node->ScanResourceNode_Local(1.f);
	ASSERT_EQ(GetHUD()->GetCompassEntries().Num(), numMarks + 1);
	EXPECT_TRUE(GetHUD()->GetCompassEntries().Last().Brush.GetResourceObject());
	EXPECT_EQ(GetHUD()->GetCompassEntries().Last().RepresentingActor->GetRepresentationText().ToString(),
		node->GetResourceName().ToString());
	EXPECT_TRUE(Bench.StepUntil([&] { return GetHUD()->GetCompassEntries().Num() == numMarks; }));
}

TEST_F(Compass, NamesTheDriverOfAVehicle)
{
	AQPWheeledVehicle* const truck = Bench.Server->SpawnActor<AQPWheeledVehicle>(
		LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")), FVector(0, 0, 3000), FRotator::ZeroRotator);
	AQPCharacterPlayer* const ben = CastChecked<AQPCharacterPlayer>(GetBodyOnServer(TEXT("Ben")));
	FUseState state;
	IQPUseableInterface::Execute_UpdateUseState(truck, ben, FVector::ZeroVector, nullptr, state);
	IQPUseableInterface::Execute_OnUse(truck, ben, state);
	ExpectOnScreen(Bench, *Ann, TEXT("Truck with Ben"));
	truck->SetActorLocation(FVector(90000, 0, 3000), false, nullptr, ETeleportType::TeleportPhysics);
	EXPECT_TRUE(Bench.StepUntil([&] { return !Bench.FindCopy(*Ann, ben); }));
	ExpectOnScreen(Bench, *Ann, TEXT("Truck with Ben"));
	EXPECT_TRUE(truck->DriverLeave());
	EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(*Ann).Contains(TEXT("Truck with Ben")); }));
	ExpectOnScreen(Bench, *Ann, TEXT("Ben"));
}
