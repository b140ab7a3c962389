#include "TestTruck.h"

#include "ChaosWheeledVehicleMovementComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Content/ContentClassBuilder.h"
#include "Engine/SkeletalMesh.h"
#include "PhysicsEngine/BodySetup.h"
#include "PhysicsEngine/PhysicsAsset.h"
#include "TestMeshes.h"
#include "WheeledVehiclePawn.h"

namespace
{
	constexpr float WheelRadius = 45;
	const FName WheelBones[] = {TEXT("WheelFrontLeft"), TEXT("WheelFrontRight"), TEXT("WheelRearLeft"), TEXT("WheelRearRight")};

	/** Declares a wheel class. Returns its path, because the class itself may be collected between tests. */
	FString DeclareWheel(const TCHAR* package, bool isFront)
	{
		return FContentClassBuilder(package, UChaosVehicleWheel::StaticClass())
			.Defaults<UChaosVehicleWheel>(
				[isFront](UChaosVehicleWheel& wheel)
				{
					wheel.WheelRadius = WheelRadius;
					wheel.SpringRate = 1000;
					wheel.SuspensionMaxRaise = 15;
					wheel.SuspensionMaxDrop = 15;
					wheel.MaxBrakeTorque = 5000;
					wheel.MaxHandBrakeTorque = 10000;
					wheel.bAffectedBySteering = isFront;
					wheel.bAffectedByEngine = !isFront;
					wheel.bAffectedByHandbrake = !isFront;
					wheel.SweepShape = ESweepShape::Spherecast;
				})
			.Declare();
	}
}

USkeletalMesh* MakeTestTruckMesh()
{
	TArray<FTestBone> bones = {{TEXT("Body"), NAME_None, FTransform(FVector(0, 0, 110))}};
	for (int32 i = 0; i < 4; ++i)
	{
		bones.Add({WheelBones[i], NAME_None, FTransform(FVector(i < 2 ? 160 : -160, i % 2 == 0 ? -95 : 95, WheelRadius))});
	}
	USkeletalMesh* const mesh = MakeTestSkeletalMesh(bones);
	UPhysicsAsset* const asset = NewObject<UPhysicsAsset>(mesh);
	for (const FTestBone& bone : bones)
	{
		UBodySetup* const setup = NewObject<UBodySetup>(asset);
		setup->BoneName = bone.Name;
		asset->SkeletalBodySetups.Add(setup);
		if (bone.Name != TEXT("Body"))
		{
			setup->AggGeom.SphereElems.AddDefaulted_GetRef().Radius = WheelRadius;
			continue;
		}
		FKBoxElem& box = setup->AggGeom.BoxElems.AddDefaulted_GetRef();
		box.X = 500;
		box.Y = 220;
		box.Z = 100;
	}
	mesh->SetPhysicsAsset(asset);
	return mesh;
}

void SetUpTestTruck(UChaosWheeledVehicleMovementComponent& movement)
{
	static const FString Front = DeclareWheel(TEXT("/TestTruck/FrontWheel"), true);
	static const FString Rear = DeclareWheel(TEXT("/TestTruck/RearWheel"), false);
	movement.Mass = 5000;
	movement.bEnableCenterOfMassOverride = true;
	movement.CenterOfMassOverride = FVector(0, 0, 70);
	movement.EngineSetup.MaxTorque = 900;
	movement.EngineSetup.MaxRPM = 4000;
	movement.EngineSetup.EngineIdleRPM = 800;
	movement.TransmissionSetup.ChangeUpRPM = 3000;
	movement.TransmissionSetup.ChangeDownRPM = 1200;
	for (const FName& bone : WheelBones)
	{
		const bool isFront = &bone < WheelBones + 2;
		movement.WheelSetups.Add({LoadClass<UChaosVehicleWheel>(nullptr, isFront ? *Front : *Rear), bone, FVector::ZeroVector});
	}
}

UClass* GetTestTruckClass()
{
	static const FString Path =
		FContentClassBuilder(TEXT("/TestTruck/Truck"), AWheeledVehiclePawn::StaticClass())
			.Component<USkeletalMeshComponent>(
				TEXT("VehicleMesh"), [](USkeletalMeshComponent& mesh) { mesh.SetSkeletalMesh(MakeTestTruckMesh()); })
			.Component<UChaosWheeledVehicleMovementComponent>(TEXT("VehicleMovementComp"), &SetUpTestTruck)
			.Declare();
	return LoadClass<AWheeledVehiclePawn>(nullptr, *Path);
}
