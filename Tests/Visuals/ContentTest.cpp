#include "Animation/AnimMontage.h"
#include "Animation/AnimNotifies/AnimNotify.h"
#include "Components/SkeletalMeshComponent.h"
#include "ContentBench.h"
#include "Engine/SkeletalMesh.h"
#include "Engine/StaticMesh.h"
#include "Engine/StaticMeshSocket.h"
#include "LevelSequence.h"
#include "Materials/MaterialInstanceConstant.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	constexpr const char* Assets = R"({
		"Steel": { "type": "Material", "ScalarParameterValues": { "Rough": 0.5 } },
		"Rust": { "type": "MaterialInstanceConstant", "Parent": "Steel", "VectorParameterValues": { "Tint": [1, 0.5, 0, 1] } },
		"Plate": {
			"type": "StaticMesh",
			"Box": { "Min": [-400, -400, 0], "Max": [400, 400, 100] },
			"StaticMaterials": [{ "MaterialInterface": "Rust", "MaterialSlotName": "Top" }],
			"Sockets": [{ "SocketName": "foot_01", "RelativeLocation": [0, 0, 100] }]
		},
		"Crate": {
			"type": "StaticMesh",
			"BodySetup": { "AggGeom": { "BoxElems": [{ "X": 100, "Y": 60, "Z": 40, "Center": [0, 0, 20] }] } }
		},
		"Crane": {
			"type": "SkeletalMesh",
			"RefSkeleton": {
				"RefBoneInfo": [{ "Name": "Root", "ParentIndex": 2 }, { "Name": "Boom", "ParentIndex": 0 }, { "Name": "Hook", "ParentIndex": 1 }],
				"RefBonePose": [{ "Translation": [0, 0, 10] }, { "Translation": [0, 0, 10] }]
			},
			"Sockets": [{ "SocketName": "Load", "BoneName": "Hook", "RelativeLocation": [0, 0, -5] }]
		},
		"Lift": { "type": "AnimMontage", "SequenceLength": 2, "Notifies": [{ "Time": 1 }, { "Time": 0.5 }] },
		"Intro": { "type": "LevelSequence", "Duration": 3, "Cues": [{ "Time": 1, "Binding": "Pod", "Function": "Open" }] }
	})";
}

TEST(VisualContent, LoadsMeshesMaterialsAndAnimations)
{
	FTestWorld world;
	const FContentFolder content(TEXT("/Visuals/"));
	content.Write(TEXT("Assets.json"), Assets);

	const UStaticMesh* const plate = LoadObject<UStaticMesh>(nullptr, TEXT("/Visuals/Plate"));
	ASSERT_TRUE(plate);
	EXPECT_EQ(plate->GetBounds().BoxExtent, FVector(400, 400, 50));
	EXPECT_EQ(plate->FindSocket(TEXT("foot_01"))->RelativeLocation, FVector(0, 0, 100));
	float rough = 0.f;
	EXPECT_TRUE(plate->GetMaterial(plate->GetMaterialIndex(TEXT("Top")))->GetScalarParameterValue(TEXT("Rough"), rough));
	EXPECT_EQ(rough, 0.5f);
	// A mesh that only describes its collision has the same size as that.
	EXPECT_EQ(LoadObject<UStaticMesh>(nullptr, TEXT("/Visuals/Crate"))->GetBoundingBox(),
		FBox(FVector(-50, -30, 0), FVector(50, 30, 40)));

	// A parent that is declared after its child is ignored. A missing transform is that of the parent.
	USkeletalMeshComponent* const crane = NewObject<USkeletalMeshComponent>(world.Spawn<AActor>());
	crane->SetSkeletalMesh(LoadObject<USkeletalMesh>(nullptr, TEXT("/Visuals/Crane")));
	EXPECT_EQ(crane->GetSocketLocation(TEXT("Load")), FVector(0, 0, 15));

	const UAnimMontage* const lift = LoadObject<UAnimMontage>(nullptr, TEXT("/Visuals/Lift"));
	EXPECT_EQ(lift->Notifies[0].Time, 0.5f);
	EXPECT_EQ(LoadObject<ULevelSequence>(nullptr, TEXT("/Visuals/Intro"))->Cues[0].Function, FName(TEXT("Open")));
}
