#include "Components/DecalComponent.h"
#include "Interfaces/Interface_PostProcessVolume.h"
#include "Kismet/GameplayStatics.h"
#include "Materials/Material.h"
#include "Materials/MaterialParameterCollection.h"
#include "Materials/MaterialParameterCollectionInstance.h"
#include "Misc/App.h"
#include "NiagaraComponent.h"
#include "NiagaraFunctionLibrary.h"
#include "Particles/ParticleSystemComponent.h"
#include "Rooted.h"
#include "TestWorld.h"
#include "UObject/GarbageCollection.h"
#include "VisualRecords.h"

#include <gtest/gtest.h>

namespace
{
	struct Effects : testing::Test
	{
		FTestWorld World;
		UParticleSystem* Sparks = NewObject<UParticleSystem>();

		Effects()
		{
			VisualRecords::Clear();
			Sparks->Duration = 1.f;
		}
	};
}

TEST_F(Effects, RunInTheWorldsTimeAndEnd)
{
	const TRooted<UParticleSystemComponent> once(UGameplayStatics::SpawnEmitterAtLocation(World, Sparks, FVector(100, 0, 0)));
	UParticleSystemComponent* const kept = UGameplayStatics::SpawnEmitterAtLocation(
		World, Sparks, FVector(200, 0, 0), FRotator::ZeroRotator, FVector::OneVector, false);
	const TArray<FVisualRecord> records = VisualRecords::Get(EVisualRecord::Effect);
	ASSERT_EQ(records.Num(), 2);
	EXPECT_EQ(records[1].Object.Get(), kept);
	EXPECT_EQ(records[1].Asset.Get(), Sparks);
	EXPECT_EQ(records[1].Transform.GetLocation(), FVector(200, 0, 0));

	World.Step(0.25f, 3);
	EXPECT_TRUE(IsValid(once) && once->IsActive());
	World.Step(0.25f, 2);
	EXPECT_FALSE(IsValid(once));
	EXPECT_FALSE(kept->IsActive());
	// Only the world still refers to the remaining component.
	CollectGarbage();
	kept->ActivateSystem();
	EXPECT_TRUE(kept->IsActive());
	kept->SetAutoDestroy(true);
	kept->DeactivateSystem();
	EXPECT_FALSE(IsValid(kept));
}

TEST_F(Effects, ObeyTheirAttachmentRule)
{
	AActor* const actor = World.Spawn<AActor>();
	USceneComponent* const root = NewObject<USceneComponent>(actor);
	actor->SetRootComponent(root);
	root->SetWorldTransform(FTransform(FRotator(0, 90, 0), FVector(1000, 0, 0), FVector(2)));
	const struct
	{
		EAttachLocation::Type Type;
		FVector Location;
		double Scale;
	} cases[] = {
		{EAttachLocation::KeepRelativeOffset, FVector(1000, 20, 0), 6},
		{EAttachLocation::KeepWorldPosition, FVector(10, 0, 0), 3},
		{EAttachLocation::SnapToTarget, FVector(1000, 0, 0), 3},
		{EAttachLocation::SnapToTargetIncludingScale, FVector(1000, 0, 0), 2},
	};
	for (const auto& each : cases)
	{
		UParticleSystemComponent* const effect = UGameplayStatics::SpawnEmitterAttached(
			Sparks, root, NAME_None, FVector(10, 0, 0), FRotator::ZeroRotator, FVector(3), each.Type);
		EXPECT_TRUE(effect->GetComponentLocation().Equals(each.Location)) << each.Type;
		EXPECT_TRUE(effect->GetComponentScale().Equals(FVector(each.Scale))) << each.Type;
		EXPECT_EQ(effect->GetOwner(), actor);
	}
	actor->Destroy();
	EXPECT_EQ(UGameplayStatics::SpawnEmitterAttached(Sparks, nullptr), nullptr);
}

TEST_F(Effects, AreNotSpawnedWithoutAssetOrRendering)
{
	UNiagaraSystem* const smoke = NewObject<UNiagaraSystem>();
	UMaterial* const soot = NewObject<UMaterial>();
	EXPECT_FALSE(UGameplayStatics::SpawnEmitterAtLocation(World, nullptr, FVector::ZeroVector));
	EXPECT_FALSE(UNiagaraFunctionLibrary::SpawnSystemAtLocation(World, nullptr, FVector::ZeroVector));
	EXPECT_FALSE(UGameplayStatics::SpawnDecalAtLocation(World, nullptr, FVector(10), FVector::ZeroVector));
	EXPECT_TRUE(UNiagaraFunctionLibrary::SpawnSystemAtLocation(World, smoke, FVector(1.e8, 0, 0)));
	TGuardValue<bool> off(FProcessFacts::Get().CanRender, false);
	EXPECT_FALSE(UGameplayStatics::SpawnEmitterAtLocation(World, Sparks, FVector::ZeroVector));
	EXPECT_FALSE(UNiagaraFunctionLibrary::SpawnSystemAtLocation(World, smoke, FVector::ZeroVector));
	EXPECT_FALSE(UGameplayStatics::SpawnDecalAtLocation(World, soot, FVector(10), FVector::ZeroVector));
}

TEST_F(Effects, DecalsObeyALaterChangeOfTheirLifeSpan)
{
	const TRooted<UDecalComponent> decal(UGameplayStatics::SpawnDecalAtLocation(
		World, NewObject<UMaterial>(), FVector(-10, 20, 20), FVector::ZeroVector, FRotator::ZeroRotator, 1.f));
	World.Step(0.25f, 3);
	decal->SetLifeSpan(1.f);
	World.Step(0.25f, 3);
	EXPECT_FALSE(decal->IsBeingDestroyed());
	decal->SetLifeSpan(0.f);
	World.Step(0.25f, 8);
	EXPECT_FALSE(decal->IsBeingDestroyed());
	decal->SetLifeSpan(0.25f);
	World.Step(0.25f, 2);
	EXPECT_TRUE(decal->IsBeingDestroyed());
}

TEST_F(Effects, EachWorldHasItsOwnParameterCollectionValues)
{
	UMaterialParameterCollection* const weather = NewObject<UMaterialParameterCollection>();
	weather->ScalarParameters.Add(TEXT("Rain"), 0.25f);
	FTestWorld other;
	UMaterialParameterCollectionInstance* const here = World->GetParameterCollectionInstance(weather);
	EXPECT_EQ(World->GetParameterCollectionInstance(weather), here);
	EXPECT_TRUE(here->SetScalarParameterValue(TEXT("Rain"), 1.f));
	EXPECT_FALSE(here->SetScalarParameterValue(TEXT("Snow"), 1.f));
	float rain = 0.f;
	EXPECT_TRUE(here->GetScalarParameterValue(TEXT("Rain"), rain));
	EXPECT_EQ(rain, 1.f);
	EXPECT_TRUE(other->GetParameterCollectionInstance(weather)->GetScalarParameterValue(TEXT("Rain"), rain));
	EXPECT_EQ(rain, 0.25f);
	EXPECT_FALSE(here->GetScalarParameterValue(TEXT("Snow"), rain));
}

TEST_F(Effects, PostProcessVolumesAreSortedByPriority)
{
	struct FVolume : IInterface_PostProcessVolume
	{
		explicit FVolume(float priority) : Priority(priority) {}
		bool EncompassesPoint(FVector, float, float*) override { return false; }
		FPostProcessVolumeProperties GetProperties() const override { return {.Priority = Priority}; }

		float Priority;
	};
	FVolume high(5.f), low(1.f), middle(3.f), twin(3.f);
	for (FVolume* const volume : {&high, &low, &middle, &twin, &middle})
	{
		World->InsertPostProcessVolume(volume);
	}
	EXPECT_EQ(World->PostProcessVolumes, TArray<IInterface_PostProcessVolume*>({&low, &middle, &twin, &high}));
	World->RemovePostProcessVolume(&middle);
	World->RemovePostProcessVolume(&middle);
	EXPECT_EQ(World->PostProcessVolumes, TArray<IInterface_PostProcessVolume*>({&low, &twin, &high}));
	World->PostProcessVolumes.Empty();
}
