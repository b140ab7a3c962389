#include "Components/SkeletalMeshComponent.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/Canvas.h"
#include "Interface/QPHUD.h"
#include "JoinedDrivers.h"
#include "Materials/MaterialInterface.h"
#include "ScreenKeys.h"
#include "UObject/Property.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSavedWheeledVehiclePath.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"

class Routes : public FJoinedDriversTest
{
protected:
	/** Records a route while Ann drives in a circle. */
	void Teach()
	{
		// Moves Ben out of the truck's way.
		BensBody->SetActorLocation(FVector(-2000, -1000, 100));
		ASSERT_NO_FATAL_FAILURE(SeatAnn());
		Ann->GetScreen().Press(EKeys::D);
		Ann->GetScreen().Press(EKeys::W);
		// Waits until the truck has its full speed, so that all laps are the same.
		Bench.Step(10 * Second);
		Seen(*Ann)->Server_ToggleRecording();
		ASSERT_TRUE(Bench.StepUntil([&] { return Seen(*Ann)->GetRecordingStatus() == ERecordingStatus::RS_CompletionPossible; }));
		ASSERT_TRUE(
			Bench.StepUntil([&] { return Seen(*Ann)->GetRecordingStatus() == ERecordingStatus::RS_RecordingCompleted; }, 60));
		Ann->GetScreen().Release(EKeys::W);
		Ann->GetScreen().Release(EKeys::D);
	}
	/** Runs one frame of the server that takes this time, while Ann's game runs as usual. */
	void StepLongFrame(int32 seconds)
	{
		for (int32 frame = 0; frame < seconds * Second; ++frame)
		{
			Bench.Network.Advance(1.f / Second);
			Ann->Step(1.f / Second);
		}
		Bench.Server.Step(float(seconds));
	}
};

TEST_F(Routes, CanBeRecordedAndReusedByOtherTrucks)
{
	ASSERT_NO_FATAL_FAILURE(Teach());
	const AQPDrivingTargetList& route = *Truck->FindTargetList();
	EXPECT_GT(route.GetTargetCount(), 3);
	EXPECT_NEAR(route.GetPathTime(), route.GetTargetCount() * AQPTargetPoint::RecordInterval, route.GetPathTime() * 0.3f);
	EXPECT_GT(route.GetPathFuelConsumption(), 0);

	Ann->GetScreen().Tap(EKeys::R);
	ExpectOnScreen(Bench, *Ann, TEXT("[Save route]"));
	Ann->GetScreen().Tap(EKeys::Escape);

	// Ben finds the route by its name, and assigns it to another truck.
	Seen(*Ann)->Server_SavePath(TEXT("Round the pond"));
	AQPWheeledVehicle* const other =
		Bench.Server->SpawnActor<AQPWheeledVehicle>(Truck->GetClass(), FVector(-2000, 0, 100), FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(*Ben, other) && Seen(*Ben)->CanLoadPath(); }));
	Ann->GetScreen().Tap(EKeys::R);
	ExpectOnScreen(Bench, *Ann, TEXT("Round the pond, 1 truck"));
	EXPECT_FALSE(FindOnScreen(*GetBaseUI(*Ann), TEXT("Save route"))) << "or it would lose its name";
	PressOnScreen(Bench, *Ann, TEXT("Hide route"));
	PressOnScreen(Bench, *Ann, TEXT("Show route"));
	ExpectOnScreen(Bench, *Ann, TEXT("Hide route"));
	Ann->GetScreen().Tap(EKeys::Escape);
	ASSERT_TRUE(other->DriverEnter(BensBody));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(*Ben, other)->IsLocallyControlled(); }));
	AQPWheeledVehicle& bens = *Bench.FindCopy(*Ben, other);
	TArray<AQPSavedWheeledVehiclePath*> found;
	bens.FindSavedPaths(TEXT("hill"), true, found);
	EXPECT_TRUE(found.IsEmpty());
	bens.FindSavedPaths(TEXT("POND round"), true, found);
	ASSERT_EQ(found.Num(), 1);
	bens.Server_LoadPath(found[0]->mTargetList);
	ASSERT_TRUE(Bench.StepUntil([&] { return bens.FindTargetList() == Seen(*Ben)->FindTargetList(); }));

	// A route with a name remains even if no vehicle uses it.
	Seen(*Ann)->Server_ClearRecordedPath();
	bens.Server_ClearRecordedPath();
	ASSERT_TRUE(Bench.StepUntil([&] { return !bens.FindTargetList(); }));
	Bench.Settle(Second);
	found.Reset();
	bens.FindSavedPaths(TEXT("pond"), true, found);
	ASSERT_TRUE(found.Num() == 1 && found[0]->mTargetList);
	bens.Server_LoadPath(found[0]->mTargetList);
	ASSERT_TRUE(Bench.StepUntil([&] { return bens.FindTargetList() != nullptr; }));

	// Other routes exist as long as a vehicle uses them.
	bens.Server_UnsavePath(found[0]);
	Bench.Settle(Second);
	EXPECT_FALSE(Truck->FindTargetList());
	ASSERT_TRUE(bens.FindTargetList());
	bens.Server_ClearRecordedPath();
	EXPECT_TRUE(Bench.StepUntil(
		[&] { return AQPVehicleSubsystem::Get(Bench.Server.GetWorld())->GetTargetLists().IsEmpty() && !bens.FindTargetList(); }));
}

TEST_F(Routes, AreCompleteAfterOneLapEvenIfServerFramesAreLong)
{
	ASSERT_NO_FATAL_FAILURE(Teach());
	const float lap = Truck->FindTargetList()->GetPathTime();
	Ann->GetScreen().Press(EKeys::D);
	Ann->GetScreen().Press(EKeys::W);
	Bench.Step(10 * Second);
	Seen(*Ann)->Server_ToggleRecording();
	ASSERT_TRUE(Bench.StepUntil([&] { return Truck->IsRecording(); }));
	// The truck drives 10 m in each of these frames.
	int32 seconds = 0;
	for (; Truck->IsRecording() && seconds < 3 * lap; ++seconds)
	{
		StepLongFrame(1);
	}
	EXPECT_LT(seconds, 1.5f * lap);
}

TEST_F(Routes, AreNotCompleteIfTheTruckAcceleratesDuringALongServerFrame)
{
	ASSERT_NO_FATAL_FAILURE(SeatAnn());
	Seen(*Ann)->Server_ToggleRecording();
	Ann->GetScreen().Press(EKeys::W);
	ASSERT_TRUE(Bench.StepUntil([&] { return Truck->GetRecordingStatus() == ERecordingStatus::RS_CompletionPossible; }));
	StepLongFrame(3);
	Bench.Step(Second);
	EXPECT_TRUE(Truck->IsRecording());
}

TEST_F(Routes, DriverBreaksAreNotRecordedAsStops)
{
	ASSERT_NO_FATAL_FAILURE(SeatAnn());
	Seen(*Ann)->Server_ToggleRecording();
	Drive(EKeys::W, 4);
	Drive(EKeys::SpaceBar, 4);
	ASSERT_TRUE(Truck->DriverLeave());
	Bench.Step(30 * Second);
	ASSERT_TRUE(Truck->DriverEnter(AnnsBody));
	Bench.Step(Second);
	ASSERT_TRUE(Truck->IsRecording());
	for (const AQPTargetPoint* point = Truck->FindTargetList()->GetFirstTarget(); point; point = point->GetNext())
	{
		EXPECT_LT(point->GetWaitTime(), 15);
	}
}

TEST_F(Routes, RecordedStopsIncludeTheDefaultWaitingTime)
{
	AQPTargetPoint* const defaults = LoadSample<AQPTargetPoint>(TEXT("Vehicles/Point_Route"))->GetDefaultObject<AQPTargetPoint>();
	const FProperty* const member = FindFProperty<FProperty>(defaults->GetClass(), TEXT("mDefaultWaitTime"));
	const TGuardValue<float> longer(*member->ContainerPtrToValuePtr<float>(defaults), 20.f);
	ASSERT_NO_FATAL_FAILURE(SeatAnn());
	Seen(*Ann)->Server_ToggleRecording();
	ASSERT_TRUE(Bench.StepUntil([&] { return Truck->FindTargetList() && Truck->FindTargetList()->GetFirstTarget(); }));
	EXPECT_GE(Truck->FindTargetList()->GetFirstTarget()->GetWaitTime(), 20);
	// Where their driver waits, they wait as long.
	Bench.Step(10 * Second);
	EXPECT_NEAR(Truck->FindTargetList()->GetFirstTarget()->GetWaitTime(), 30, 3);
}

TEST_F(Routes, AreFollowedBySimulatedTrucksFarFromPlayers)
{
	ASSERT_NO_FATAL_FAILURE(Teach());
	ASSERT_TRUE(Truck->DriverLeave());
	AnnsBody->SetActorLocation(FVector(49000, 0, 100));
	BensBody->SetActorLocation(FVector(49000, 300, 100));
	ASSERT_TRUE(Bench.StepUntil([&] { return Truck->IsSimulated() && !Seen(*Ann) && !Seen(*Ben); }, 30));
	FNetMachine& cat = Join(TEXT("Cat"));
	FindOnServer(TEXT("Cat"))->GetPawn()->SetActorLocation(FVector(49000, 600, 100));
	AQPWheeledVehicleInfo& info = *Truck->GetInfo();
	info.SetIsFollowingPath(true);
	FFactoryCustomizationData looks;
	looks.SkinDesc = LoadSample<UQPFactoryCustomizationDescriptor_Skin>(TEXT("Building/Skin_Winter"));
	looks.SwatchDesc = LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Blue"));
	Truck->SetCustomizationData_Native(looks, false);

	const AQPDrivingTargetList& route = *Truck->FindTargetList();
	const float fuel = Truck->GetTotalFuelEnergy();
	TSet<AQPTargetPoint*> passed;
	double farthest = 0;
	int32 numStops = 0;
	FVector place = info.GetRealActorLocation();
	for (int32 frame = 0; frame < route.GetPathTime() * Second + Second; ++frame)
	{
		Bench.Step();
		passed.Add(info.GetTarget());
		numStops += Exchange(place, info.GetRealActorLocation()).Equals(info.GetRealActorLocation(), 1) && frame > 2 * Second;
		for (const FNetMachine* const machine : {Ann, Ben, &cat})
		{
			AQPWheeledVehicleInfo* const copy = Bench.FindCopy(*machine, &info);
			ASSERT_TRUE(copy);
			if (frame > 2 * Second)
			{
				farthest = FMath::Max(farthest, FVector::Dist(copy->GetRealActorLocation(), info.GetRealActorLocation()));
			}
		}
	}
	EXPECT_EQ(passed.Num(), route.GetTargetCount());
	EXPECT_LT(farthest, 300);
	EXPECT_EQ(numStops, 0);
	const auto* const seen = FindObject<USkeletalMeshComponent>(Bench.FindCopy(cat, &info), TEXT("VehicleMesh"));
	ASSERT_TRUE(seen && seen->IsVisible());
	EXPECT_FALSE(Truck->GetMesh()->IsVisible());
	EXPECT_EQ(seen->GetSkeletalMeshAsset(), Truck->GetMesh()->GetSkeletalMeshAsset());
	EXPECT_EQ(seen->GetMaterial(0)->GetName(), TEXT("Mat_Truck_Snow")) << "for somebody who was never near";
	EXPECT_EQ(seen->GetCustomPrimitiveData().Data, Truck->GetMesh()->GetCustomPrimitiveData().Data) << "and in its color";
	EXPECT_NEAR(fuel - Truck->GetTotalFuelEnergy(), route.GetPathFuelConsumption(), route.GetPathFuelConsumption() * 0.2f);

	// A player who comes near sees the truck at its place, as a physical vehicle.
	AnnsBody->SetActorLocation(FVector(3000, 3000, 100));
	ASSERT_TRUE(Bench.StepUntil([&] { return !Truck->IsSimulated() && Seen(*Ann) && !Seen(*Ann)->IsSimulated(); }, 30));
	Bench.Step(2 * Second);
	EXPECT_TRUE(Seen(*Ann)->GetMesh()->IsVisible());
	EXPECT_FALSE(seen->IsVisible()) << "or there would be two trucks";
	EXPECT_LT(GapTo(*Ann), 100);
}

TEST_F(Routes, AreFollowedByTheAutopilot)
{
	ASSERT_NO_FATAL_FAILURE(Teach());
	Seen(*Ann)->Server_ToggleAutoPilot();
	Bench.Step(Second / 2);
	Ann->GetScreen().Tap(EKeys::E);
	ASSERT_TRUE(Bench.StepUntil([&] { return Truck->IsSelfDriving() && GetBody(*Ann); }));
	AnnsBody->SetActorLocation(FVector(-2000, -2000, 100));
	const AQPDrivingTargetList& route = *Truck->FindTargetList();
	TSet<AQPTargetPoint*> passed;
	double farthest = 0;
	// The truck rolls on while Ann gets out, and has to find its way back.
	for (int32 frame = 0; passed.Num() < route.GetTargetCount() && frame < 6 * route.GetPathTime() * Second; ++frame)
	{
		Bench.Step();
		ASSERT_FALSE(Truck->IsSimulated());
		for (AQPTargetPoint* point = route.GetFirstTarget(); point; point = point->GetNext())
		{
			if (FVector::Dist2D(point->GetActorLocation(), Truck->GetActorLocation()) < 600)
			{
				passed.Add(point);
			}
		}
		farthest = FMath::Max(farthest, GapTo(*Ben));
	}
	EXPECT_EQ(passed.Num(), route.GetTargetCount());
	EXPECT_LT(farthest, 500);
	AQPHUD& screen = *GetController(*Ben)->GetHUD<AQPHUD>();
	screen.ShowDebug(TEXT("SelfDriving"));
	// At times, the truck stops for a moment.
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			return screen.DebugCanvas && screen.DebugCanvas->GetTexts().ContainsByPredicate([&](const FCanvasText& text)
											 { return text.Text == Seen(*Ben)->GetName() + TEXT(": Driving"); });
		}));

	// A player who gets in takes over the control.
	ASSERT_TRUE(Truck->DriverEnter(BensBody));
	Bench.Step(Second);
	EXPECT_FALSE(Truck->IsSelfDriving() || Truck->IsFollowingPath());
	EXPECT_TRUE(Truck->GetInfo()->IsPossessed());
	Ben->GetScreen().Press(EKeys::SpaceBar);
	EXPECT_TRUE(Bench.StepUntil([&] { return Truck->GetVelocityVector().Size() < 10; }));
}
