#include "Buildables/QPFactoryLegsComponent.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Conveyors/QPBuildablePole.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Decor/QPBuildableBeam.h"
#include "Decor/QPBuildableDecor.h"
#include "Decor/QPBuildableDoor.h"
#include "Decor/QPBuildableFloodlight.h"
#include "Decor/QPBuildableJumppad.h"
#include "Decor/QPBuildableLadder.h"
#include "Decor/QPBuildableRoad.h"
#include "Decor/Signs/QPBuildableSignBase.h"
#include "Decor/Signs/QPBuildableSignSupport.h"
#include "Engine/StaticMesh.h"
#include "EngineUtils.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Pipes/QPBuildablePassthroughBase.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPBuildablePipelineFlowIndicator.h"
#include "Pipes/QPBuildablePipelineSupport.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Splines/QPSplineComponent.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

namespace
{
	template <typename T>
	void Place(UWorld* world, const TCHAR* name, double place, TFunctionRef<void(T&)> setUp,
		const FRotator& rotation = FRotator::ZeroRotator)
	{
		const FTransform transform(rotation, FVector(place, 0, 0));
		T* const building = world->SpawnActorDeferred<T>(
			LoadClass<T>(nullptr, *FString::Printf(TEXT("/Game/%s.%s_C"), name, FCString::Strrchr(name, u'/') + 1)), transform);
		setUp(*building);
		building->FinishSpawning(transform);
	}
	template <typename T>
	T& Find(UWorld* world)
	{
		return **TActorIterator<T>(world);
	}
}

TEST(SavedStructures, KeepTheirShapesAndSettings)
{
	const FVector way(600, 0, 0);
	const FVector end(900, 900, 100);
	const FRotator upright(90, 35, 0);
	UStaticMesh* const column = LoadObject<UStaticMesh>(nullptr, TEXT("/Game/Building/Mesh_Column.Mesh_Column"));
	ASSERT_TRUE(column);
	FVector landing;
	std::string looks;
	FFactoryCustomizationData paint;
	paint.SwatchDesc = LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Own"));
	paint.OverrideColorData = {FLinearColor::Green, FLinearColor::Blue};
	paint.OverrideColorData.PaintFinish = LoadSample<UQPFactoryCustomizationDescriptor_PaintFinish>(TEXT("Building/Finish_Matt"));
	paint.PatternDesc = LoadSample<UQPFactoryCustomizationDescriptor_Pattern>(TEXT("Building/Pattern_Stripes"));
	paint.PatternRotation = 3;
	paint.SkinDesc = LoadSample<UQPFactoryCustomizationDescriptor_Skin>(TEXT("Building/Skin_Winter"));
	{
		FSavedWorld world(TEXT("FlatGround"));
		Place<AQPBuildableLadder>(
			world, TEXT("Building/Build_Ladder"), 18000, [](AQPBuildableLadder& ladder) { ladder.SetNumSegments(7, true); });
		Place<AQPBuildableBeam>(
			world, TEXT("Building/Build_Beam"), 3000, [](AQPBuildableBeam& beam) { beam.SetLength(1234); }, upright);
		Place<AQPBuildablePassthroughBase>(world, TEXT("Building/Build_LiftHole"), 6000,
			[](AQPBuildablePassthroughBase& hole) { hole.SetSnappedBuildingThickness_BeforeBeginPlay(900); });
		Place<AQPBuildableJumppad>(
			world, TEXT("Building/Build_SpringPad"), 9000, [](AQPBuildableJumppad& pad) { pad.SetLaunchAngle(45); });
		Place<AQPBuildableRoad>(world, TEXT("Building/Build_Road"), 12000,
			[&](AQPBuildableRoad& road) {
				road.SetSplineData({{FVector::ZeroVector, way, way}, {end, way, way}});
			});
		Place<AQPBuildableDoor>(world, TEXT("Building/Build_LockedDoor"), 15000,
			[](AQPBuildableDoor& door)
			{
				*door.GetClass()
					 ->FindPropertyByName(TEXT("mDoorConfiguration"))
					 ->ContainerPtrToValuePtr<EDoorConfiguration>(&door) = EDoorConfiguration::DC_Open;
			});
		Place<AQPBuildablePipeline>(world, TEXT("Pipes/Build_WidePipe"), 21000,
			[&](AQPBuildablePipeline& pipe) {
				*pipe.GetMutableSplinePointData() = {{FVector(0, 0, 300), way, way}, {way + FVector(0, 0, 300), way, way}};
			});
		Place<AQPBuildablePipelineSupport>(
			world, TEXT("Pipes/Build_PipeStand"), 27000, [](AQPBuildablePipelineSupport& stand) { stand.SetSupportLength(450); });
		Place<AQPBuildablePole>(
			world, TEXT("Conveyors/Build_BeltPole"), 30000, [](AQPBuildablePole& pole) { pole.SetPoleHeight(300); });
		Place<AQPBuildableSignSupport>(
			world, TEXT("Signs/Build_SignPost"), 33000, [](AQPBuildableSignSupport& post) { post.SetHeight(400); });
		Place<AQPBuildableConveyorLift>(world, TEXT("Conveyors/Build_Lift"), 36000,
			[](AQPBuildableConveyorLift& lift)
			{
				lift.SetTopTransform(FTransform(FVector(0, 0, 600)));
				lift.SetIsReversed(true);
			});
		Place<AQPBuildableFloodlight>(
			world, TEXT("Lights/Build_Floodlight"), 39000, [](AQPBuildableFloodlight& light) { light.SetFixtureAngle(45); });
		Find<AQPBuildableFloodlight>(world).SetCustomizationData_Native(paint, false);
		Place<AQPBuildableDecor>(world, TEXT("Building/Build_Decoration"), 42000,
			[&column](AQPBuildableDecor& decoration) { decoration.SetDecorMesh(column); });
		Place<AQPBuildableManufacturer>(world, TEXT("Machines/Build_SmallSmelter"), 45000, [](AQPBuildableManufacturer&) {});
		Place<AQPBuildableSignBase>(world, TEXT("Signs/Build_SmallSign"), 48000, [](AQPBuildableSignBase&) {});
		Find<AQPBuildableSignBase>(world).AddSignPole(&Find<AQPBuildableSignSupport>(world));
		FFeetOffset foot(TEXT("foot_02"));
		foot.OffsetZ = -80;
		Find<AQPBuildableManufacturer>(world).FindComponentByClass<UQPFactoryLegsComponent>()->SetFeetOffsets({foot});
		AQPBuildableLadder* unwanted = nullptr;
		Place<AQPBuildableLadder>(
			world, TEXT("Building/Build_Ladder"), 24000, [&](AQPBuildableLadder& ladder) { unwanted = &ladder; });
		world.Step(0.02f, 10);
		IQPDismantleInterface::Execute_Dismantle(unwanted);
		landing = Find<AQPBuildableJumppad>(world).GetTrajectoryData().EndLocation;
		looks = DescribeLooks(world);
		world.Save(TEXT("Structures"));
	}
	{
		FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Structures"));
		world.Step(0.02f, 10);
		for (const AQPBuildableLadder* const ladder : TActorRange<AQPBuildableLadder>(world))
		{
			EXPECT_EQ(ladder->GetActorLocation().X, 18000) << "what a player was paid for does not come back";
		}
		EXPECT_EQ(DescribeLooks(world), looks);
		EXPECT_EQ(Find<AQPBuildableLadder>(world).GetLadderNumSegments(), 7);
		EXPECT_EQ(Find<AQPBuildableBeam>(world).GetLength(), 1234);
		EXPECT_TRUE(Find<AQPBuildableBeam>(world).GetActorQuat().Equals(upright.Quaternion(), 1e-5))
			<< Find<AQPBuildableBeam>(world).GetActorRotation();
		EXPECT_EQ(Find<AQPBuildablePassthroughBase>(world).GetSnappedBuildingThickness(), 900);
		EXPECT_TRUE(Find<AQPBuildableJumppad>(world).GetTrajectoryData().EndLocation.Equals(landing, 1));
		EXPECT_EQ(
			Find<AQPBuildableRoad>(world).GetSplineComponent()->GetLocationAtSplinePoint(1, ESplineCoordinateSpace::Local), end);
		EXPECT_EQ(Find<AQPBuildableDoor>(world).GetCurrentDoorConfiguration(), EDoorConfiguration::DC_Open);
		EXPECT_EQ(Find<AQPBuildableDoor>(world).GetDoorState(), EDoorState::DS_Open);
		EXPECT_EQ(Find<AQPBuildablePipelineFlowIndicator>(world).GetOwner(), &Find<AQPBuildablePipeline>(world));
		EXPECT_NEAR(Find<AQPBuildablePipelineSupport>(world).GetSnapConnection()->GetComponentLocation().Z, 450, 1);
		EXPECT_EQ(Find<AQPBuildablePole>(world).GetPoleHeight(), 300);
		EXPECT_EQ(Find<AQPBuildableSignSupport>(world).GetHeight(), 400);
		EXPECT_TRUE(Find<AQPBuildableConveyorLift>(world).GetIsReversed()) << "it brings things down";
		TArray<AActor*> poles;
		IQPDismantleInterface::Execute_GetChildDismantleActors(&Find<AQPBuildableSignBase>(world), poles);
		EXPECT_EQ(poles.Num(), 1) << "the sign takes its post along";
		EXPECT_EQ(Find<AQPBuildableDecor>(world).GetDecorMesh(), column);
		const auto* const legs = Find<AQPBuildableManufacturer>(world).FindComponentByClass<UQPFactoryLegsComponent>();
		ASSERT_EQ(legs->GetCachedFeetOffsets().Num(), 1);
		EXPECT_EQ(legs->GetCachedFeetOffsets()[0].FeetIndex, 2);
		EXPECT_EQ(legs->GetCachedFeetOffsets()[0].OffsetZ, -80);
		EXPECT_EQ(Find<AQPBuildableFloodlight>(world).GetFixtureAngle(), 45);
		EXPECT_TRUE(Find<AQPBuildableFloodlight>(world).GetCustomizationData_Native() == paint);
		world.Save(TEXT("Again"));
	}
	for (const FString& difference : FSavedGame(TEXT("Structures")).FindDifferences(FSavedGame(TEXT("Again"))))
	{
		ADD_FAILURE() << testing::PrintToString(difference);
	}
}
