#include "Buildables/QPBuildEffectActor.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Components/SplineMeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/World.h"
#include "HAL/IConsoleManager.h"
#include "Misc/CoreGlobals.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

/** Time in which buildings can join the effect, in seconds */
static constexpr float StartDelay = 0.1f;
// Lifetime of this actor after the effect has ended, in seconds
static constexpr float Afterlife = 0.1f;
static constexpr int32 DismantleStencil = 8;

AQPBuildEffectActor::AQPBuildEffectActor()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = false;
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	RootComponent->SetMobility(EComponentMobility::Static);
	mSlicePlane = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("Slice plane"));
	mSlicePlane->SetMobility(EComponentMobility::Movable);
	mSlicePlane->SetupAttachment(RootComponent);
}

void AQPBuildEffectActor::BeginPlay()
{
	static const IConsoleVariable* const distanceFields =
		IConsoleManager::Get().FindConsoleVariable(TEXT("r.DistanceFieldShadowing"));
	Super::BeginPlay();
	mSpawnedFrame = GFrameCounter;
	mShowSlicePlane = !distanceFields || distanceFields->GetFloat() >= 1;
	FTimerHandle timer;
	GetWorldTimerManager().SetTimer(timer, this, &AQPBuildEffectActor::Start, StartDelay);
}

void AQPBuildEffectActor::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	if (reason != EEndPlayReason::Quit)
	{
		SignalEnd();
	}
}

void AQPBuildEffectActor::Start()
{
	CreateVisuals();
	SetupThrowQueue();
	CalculateBuildEffectBounds();
	mTotalSplineLength = GetTotalSplineLength();
	SetupSweep();
	SetActorTickEnabled(true);
}

void AQPBuildEffectActor::Tick(float dt)
{
	Super::Tick(dt);
	if (mHasFinished)
	{
		return;
	}
	CleanupRemovedBuildables();
	UpdateGenericBuildables(dt);
	if (!mShouldDelayBelts || (mHasFinishedGeneric && mProgress + mSplineDelayOffset >= 2))
	{
		mDidStartSplineEffect = true;
		UpdateSplineBuildables(dt);
	}
	if (mSplineProgress >= 2 && mProgress >= 2)
	{
		SetLifeSpan(Afterlife);
		SignalEnd();
	}
}

void AQPBuildEffectActor::SignalEnd()
{
	if (Exchange(mHasFinished, true))
	{
		return;
	}
	if (AQPLightweightBuildableSubsystem* const lightweight = AQPLightweightBuildableSubsystem::Get(GetWorld()))
	{
		for (const FLightweightBuildableID& id : mAbstractDataEntries)
		{
			lightweight->RemoveBuildEffectForRuntimeData(id);
		}
	}
	mOnBuildEffectEnded.Broadcast();
	mOnSplineBuildEffectEnded.Broadcast();
}

// Buildings that take part in the effect

void AQPBuildEffectActor::SetActors(const TArray<AActor*>& actors)
{
	for (AActor* const actor : actors)
	{
		SetActor(actor);
	}
}

void AQPBuildEffectActor::AddAbstractDataEntry(const FLightweightBuildableID& id)
{
	AQPLightweightBuildableSubsystem* const lightweight = AQPLightweightBuildableSubsystem::Get(GetWorld());
	const FRuntimeBuildableInstanceData* const record =
		lightweight ? lightweight->GetRuntimeDataForBuildableClassAndIndex(id.BuildableClass, id.RuntimeIndex) : nullptr;
	if (record && record->IsValid())
	{
		mAbstractDataEntries.Add(id);
		lightweight->AddBuildEffectForRuntimeData(this, id);
		SetRecipe(record->BuiltWithRecipe);
	}
}

void AQPBuildEffectActor::RemoveAbstractDataEntry(const FLightweightBuildableID& id)
{
	if (mAbstractDataEntries.Remove(id) == 0)
	{
		UE_LOG(LogGame, Warning, TEXT("Failed To Find lightweight for removal from BuildEffectActor!"));
		return;
	}
	TArray<UMeshComponent*> copies;
	mAbstractDataComponents.RemoveAndCopyValue(id, copies);
	RemoveCopies(copies);
}

void AQPBuildEffectActor::CleanupRemovedBuildables()
{
	for (auto it = mActorComponents.CreateIterator(); it; ++it)
	{
		if (!IQPDismantleInterface::IsStillThere(Cast<AQPBuildable>(it.Key().Get())))
		{
			RemoveCopies(it.Value());
			it.RemoveCurrent();
		}
	}
}

void AQPBuildEffectActor::RemoveCopies(const TArray<UMeshComponent*>& copies)
{
	for (UMeshComponent* const copy : copies)
	{
		mMeshComponents.Remove(copy);
		if (USplineMeshComponent* const segment = Cast<USplineMeshComponent>(copy))
		{
			mSplineBuildableComponents.Remove(segment);
		}
		copy->DestroyComponent();
	}
}

FBuildEffectEnded& AQPBuildEffectActor::GetBind(const UClass* buildableClass)
{
	const bool isSpline = mSplineClasses.ContainsByPredicate(
		[buildableClass](const TSubclassOf<AActor>& type) { return type && buildableClass->IsChildOf(type); });
	return isSpline ? mOnSplineBuildEffectEnded : mOnBuildEffectEnded;
}

void AQPBuildEffectActor::SetDismantle(bool enable)
{
	const auto outline = [enable](const auto& components)
	{
		for (UMeshComponent* const copy : components)
		{
			copy->SetRenderCustomDepth(enable);
			copy->SetCustomDepthStencilValue(DismantleStencil);
		}
	};
	outline(mMeshComponents);
	outline(mSplineBuildableComponents);
}
