#include "Components/SkeletalMeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/StaticMesh.h"
#include "Materials/Material.h"
#include "Materials/MaterialInstanceConstant.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "Math/Vector4.h"
#include "TestMeshes.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	struct MeshComponent : testing::Test
	{
		FTestWorld World;
		AActor* Owner = World.Spawn<AActor>();
		UMaterial* Steel = NewObject<UMaterial>();
		UMaterial* Brass = NewObject<UMaterial>();
	};
}

TEST_F(MeshComponent, MaterialsOfTheMeshCanBeOverridden)
{
	UStaticMesh* const mesh = MakeTestMesh(FBox(FVector(-10), FVector(10)), {Steel, Brass});
	UStaticMeshComponent* const component = NewObject<UStaticMeshComponent>(Owner);
	component->SetMobility(EComponentMobility::Static);
	// Sets a material before the component has a mesh, with an index beyond the list of materials.
	component->SetMaterial(1, Steel);
	component->RegisterComponent();
	EXPECT_TRUE(component->SetStaticMesh(mesh));
	EXPECT_FALSE(component->SetStaticMesh(mesh));
	EXPECT_EQ(component->GetMaterials(), TArray<UMaterialInterface*>({Steel, Steel}));
	component->SetMaterialByName(TEXT("Slot_1"), nullptr);
	EXPECT_EQ(component->GetMaterials(), TArray<UMaterialInterface*>({Steel, Brass}));
	EXPECT_TRUE(component->OverrideMaterials.IsEmpty());

	component->SetScalarParameterValueOnMaterials(TEXT("Glow"), 2.f);
	UMaterialInstanceDynamic* const instance = Cast<UMaterialInstanceDynamic>(component->GetMaterial(1));
	ASSERT_TRUE(instance);
	EXPECT_EQ(instance->Parent, Brass);
	EXPECT_EQ(instance->K2_GetScalarParameterValue(TEXT("Glow")), 2.f);
	EXPECT_EQ(component->CreateDynamicMaterialInstance(1), instance);
	component->ReregisterComponent();
	EXPECT_EQ(component->GetMaterial(1), instance);

	component->SetStaticMesh(nullptr);
	EXPECT_EQ(component->GetNumMaterials(), 0);
}

TEST_F(MeshComponent, MaterialsInheritParameters)
{
	UMaterialInstanceConstant* const painted = NewObject<UMaterialInstanceConstant>();
	painted->Parent = Steel;
	Steel->ScalarParameterValues = {{TEXT("Rough"), 0.5f}, {TEXT("Metal"), 1.f}};
	painted->ScalarParameterValues = {{TEXT("Rough"), 0.9f}};
	UMaterialInstanceDynamic* const instance = UMaterialInstanceDynamic::Create(painted, Owner);
	const struct
	{
		const TCHAR* Name;
		bool Known;
		float Value;
	} cases[] = {{TEXT("Rough"), true, 0.9f}, {TEXT("Metal"), true, 1.f}, {TEXT("Wet"), false, -1.f}};
	for (const auto& each : cases)
	{
		float value = -1.f;
		EXPECT_EQ(instance->GetScalarParameterValue(each.Name, value), each.Known) << FString(each.Name);
		EXPECT_EQ(value, each.Value) << FString(each.Name);
	}
	EXPECT_EQ(instance->GetBaseMaterial(), Steel);
	EXPECT_EQ(UMaterialInstanceDynamic::Create(nullptr, Owner), nullptr);
}

TEST_F(MeshComponent, SocketsAndBonesHaveTheRightTransforms)
{
	UStaticMeshComponent* const plain = NewObject<UStaticMeshComponent>(Owner);
	plain->SetStaticMesh(MakeTestMesh(FBox(FVector(-10), FVector(10)), {}, {{TEXT("Top"), FTransform(FVector(0, 0, 10))}}));
	USkeletalMeshComponent* const boned = NewObject<USkeletalMeshComponent>(Owner);
	boned->SetSkeletalMesh(MakeTestSkeletalMesh(
		{
			{TEXT("Root"), NAME_None, FTransform(FVector(0, 0, 100))},
			{TEXT("Arm"), TEXT("Root"), FTransform(FRotator(0, 90, 0), FVector(0, 0, 20))},
			{TEXT("Hand"), TEXT("Arm"), FTransform(FVector(30, 0, 0))},
		},
		{{TEXT("Tool"), FTransform(FVector(5, 0, 0)), TEXT("Hand")}}));
	for (USceneComponent* const component : {static_cast<USceneComponent*>(plain), static_cast<USceneComponent*>(boned)})
	{
		component->SetVisibility(false);
		component->SetWorldLocation(FVector(1000, 0, 0));
	}
	const struct
	{
		USceneComponent* Component;
		const TCHAR* Socket;
		bool Exists;
		FVector World;
		FVector InComponent;
		FVector OnBone;
	} cases[] = {
		{plain, TEXT("Top"), true, FVector(1000, 0, 10), FVector(0, 0, 10), FVector(0, 0, 10)},
		{plain, TEXT("None"), false, FVector(1000, 0, 0), FVector(0, 0, 0), FVector(0, 0, 0)},
		{boned, TEXT("Tool"), true, FVector(1000, 35, 120), FVector(0, 35, 120), FVector(5, 0, 0)},
		{boned, TEXT("Hand"), true, FVector(1000, 30, 120), FVector(0, 30, 120), FVector(30, 0, 0)},
		{boned, TEXT("Foot"), false, FVector(1000, 0, 0), FVector(0, 0, 0), FVector(0, 0, 0)},
	};
	for (const auto& each : cases)
	{
		SCOPED_TRACE(FString(each.Socket));
		EXPECT_EQ(each.Component->DoesSocketExist(each.Socket), each.Exists);
		EXPECT_TRUE(each.Component->GetSocketLocation(each.Socket).Equals(each.World));
		EXPECT_TRUE(each.Component->GetSocketTransform(each.Socket, RTS_Component).GetLocation().Equals(each.InComponent));
		EXPECT_TRUE(each.Component->GetSocketTransform(each.Socket, RTS_ParentBoneSpace).GetLocation().Equals(each.OnBone));
	}
	EXPECT_TRUE(boned->BoneIsChildOf(TEXT("Hand"), TEXT("Root")));
	EXPECT_FALSE(boned->BoneIsChildOf(TEXT("Root"), TEXT("Root")));
	EXPECT_FALSE(boned->BoneIsChildOf(TEXT("Hand"), TEXT("Foot")));
}

TEST_F(MeshComponent, CustomPrimitiveDataSurvivesRegistrationAndCopying)
{
	UStaticMeshComponent* const component = NewObject<UStaticMeshComponent>(Owner);
	component->SetDefaultCustomPrimitiveDataFloat(1, 5.f);
	component->SetCustomPrimitiveDataVector4(0, FVector4(1, 2, 3, 4));
	component->SetCustomPrimitiveDataVector4(3, FVector4(6, 7, 8, 9));
	component->SetCustomPrimitiveDataFloat(8, 10.f);
	const TArray<float> expected = {1, 2, 3, 6, 7, 8, 9, 0, 10};
	EXPECT_EQ(component->GetCustomPrimitiveData().Data, expected);
	component->RegisterComponent();
	component->ReregisterComponent();
	EXPECT_EQ(component->GetCustomPrimitiveData().Data, expected);
	EXPECT_EQ(component->GetDefaultCustomPrimitiveData().Data, TArray<float>({0, 5}));
	EXPECT_EQ(DuplicateObject(component, Owner)->GetCustomPrimitiveData().Data, expected) << "copies look like the original";
}
