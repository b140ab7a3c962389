#include "Environment/QPCliffActor.h"

#include "Components/StaticMeshComponent.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "Environment/QPCliffActorManager.h"
#include "FoliageType_InstancedStaticMesh.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GrassInstancedStaticMeshComponent.h"
#include "HAL/IConsoleManager.h"
#include "QPCliffGrassBuilder.h"

static TAutoConsoleVariable<int32> BlockFoliage(TEXT("zrt.BlockProcCliffActorFoliage"), 0, TEXT(""), ECVF_Cheat);

AQPCliffActor::AQPCliffActor()
{
	PrimaryActorTick.bCanEverTick = false;
	mMeshComponent = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("CliffMesh"));
	mMeshComponent->SetMobility(EComponentMobility::Static);
	RootComponent = mMeshComponent;
}

void AQPCliffActor::OnConstruction(const FTransform& transform)
{
	Super::OnConstruction(transform);
	mMeshComponent->SetStaticMesh(mStaticMesh);
	for (UFoliageType* const type : mFoliageTypes)
	{
		if (type && !mFoliageTypesDensityMultiplier.Contains(type))
		{
			mFoliageTypesDensityMultiplier.Add(type, 1.f);
		}
	}
}

bool AQPCliffActor::CanGrowFoliage() const
{
	return mStaticMesh && mStaticMesh->bAllowCPUAccess && !mFoliageTypes.IsEmpty();
}

void AQPCliffActor::BeginPlay()
{
	Super::BeginPlay();
	if (!mStaticMesh || !mStaticMesh->bAllowCPUAccess)
	{
		UE_LOG(LogTemp, Error, TEXT("%s mesh has no CPU acces, won't work with grass generation"), *GetNameSafe(mStaticMesh));
		return;
	}
	mFoliageTypes.RemoveAll([](const UFoliageType* type) { return !type; });
	if (CanGrowFoliage() && GetNetMode() != NM_DedicatedServer)
	{
		UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
	}
}

void AQPCliffActor::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	if (CanGrowFoliage())
	{
		LostSignificance_Implementation();
		if (reason != EEndPlayReason::Quit)
		{
			UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
		}
	}
}

float AQPCliffActor::GetSignificanceRange()
{
	constexpr float Least = 5000.f;
	constexpr float Most = 50000.f;
	FVector origin;
	FVector extent;
	GetActorBounds(false, origin, extent);
	const float size = float(extent.GetMax());
	float range = size + Least;
	for (const UFoliageType* const type : mFoliageTypes)
	{
		if (!type)
		{
			UE_LOG(LogTemp, Error, TEXT("No Type assigned to [%s]"), *GetName());
			continue;
		}
		range = FMath::Max(range, float(type->CullDistance.Max));
	}
	return FMath::Min(size + range * mSignificanceRangeMultiplier, Most);
}

void AQPCliffActor::GainedSignificance_Implementation()
{
	if (mIsSignificant || BlockFoliage.GetValueOnGameThread() != 0)
	{
		return;
	}
	mIsSignificant = true;
	for (const UFoliageType* const type : mFoliageTypes)
	{
		UGrassInstancedStaticMeshComponent* const component = CreateGrass(type);
		mGeneratedMeshComponent.Add(component);
		if (component)
		{
			BeginGrowing(*type, component);
		}
	}
}

void AQPCliffActor::LostSignificance_Implementation()
{
	mIsSignificant = false;
	for (UGrassInstancedStaticMeshComponent* const component : mGeneratedMeshComponent)
	{
		if (component)
		{
			component->DestroyComponent();
		}
	}
	mGeneratedMeshComponent.Empty();
}

UGrassInstancedStaticMeshComponent* AQPCliffActor::CreateGrass(const UFoliageType* type)
{
	const UFoliageType_InstancedStaticMesh* const meshType = Cast<UFoliageType_InstancedStaticMesh>(type);
	if (!meshType)
	{
		return nullptr;
	}
	UGrassInstancedStaticMeshComponent* const component = NewObject<UGrassInstancedStaticMeshComponent>(this);
	component->SetStaticMesh(meshType->GetStaticMesh());
	for (int32 slot = 0; slot < meshType->OverrideMaterials.Num(); ++slot)
	{
		component->SetMaterial(slot, meshType->OverrideMaterials[slot]);
	}
	// The plants are placed in world coordinates.
	component->SetAbsolute(true, true, true);
	component->SetupAttachment(RootComponent);
	component->SetMobility(EComponentMobility::Static);
	component->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	component->SetCastShadow(meshType->CastShadow);
	component->SetCullDistances(meshType->CullDistance.Min, meshType->CullDistance.Max);
	component->SetCanEverAffectNavigation(false);
	component->RegisterComponent();
	return component;
}

void AQPCliffActor::BeginGrowing(const UFoliageType& type, UGrassInstancedStaticMeshComponent* component)
{
	constexpr double PerSquareUnit = 1e-6;
	auto task = MakeUnique<FAsyncTask<FQPAsyncCliffGrassBuilderTask>>();
	FQPAsyncCliffGrassBuilderTask& work = task->GetTask();
	const float* const multiplier = mFoliageTypesDensityMultiplier.Find(const_cast<UFoliageType*>(&type));
	work.mComponent = component;
	work.mCliffName = GetName();
	work.mCliffTransform = GetActorTransform();
	work.mDensity = double(type.Density) * (multiplier ? *multiplier : 1.f) * PerSquareUnit;
	work.mSlope = FFloatInterval(FMath::Max(type.GroundSlopeAngle.Min, -180.f), FMath::Min(type.GroundSlopeAngle.Max, 180.f));
	work.mScale = type.ScaleX;
	work.mMeshBounds = type.MeshBounds.GetBox();
	if (const FStaticMeshRenderData* const data = mStaticMesh->GetRenderData())
	{
		const FStaticMeshLODResources& finest = data->LODResources[0];
		finest.IndexBuffer.GetCopy(work.mIndices);
		work.mVertices = finest.VertexBuffers.PositionVertexBuffer.Positions;
		UE_LOG(LogTemp, Log, TEXT("[%s] Memsize: %f"), *GetName(),
			double(6 * work.mVertices.Num() + work.mIndices.Num()) * 4 * 0.001);
	}
	AQPCliffActorManager::EnqueueTask(GetWorld(), MoveTemp(task), this);
}
