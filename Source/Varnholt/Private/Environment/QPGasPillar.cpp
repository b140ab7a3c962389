#include "Environment/QPGasPillar.h"

#include "AkComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SphereComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/World.h"
#include "Environment/QPGasPillarCloud.h"
#include "Environment/QPSharedPostProcessSettings.h"
#include "Equipment/QPDotComponent.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "NearEffects.h"
#include "Particles/ParticleSystemComponent.h"
#include "VarnholtLog.h"

AQPGasPillar::AQPGasPillar()
{
	mMesh = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("Mesh"));
	mMesh->SetMobility(EComponentMobility::Static);
	SetRootComponent(mMesh);
	mStaticMeshProxy->SetupAttachment(mMesh);
	mStaticMeshProxy->SetVisibility(false, true);
	mOverlapCollision = CreateDefaultSubobject<USphereComponent>(TEXT("OverlapBox"));
	mOverlapCollision->SetMobility(EComponentMobility::Static);
	mOverlapCollision->SetupAttachment(mMesh);
	mDotComponent = CreateDefaultSubobject<UQPDotComponent>(TEXT("DotComponent"));
	mDotComponent->SetMobility(EComponentMobility::Static);
	mDotComponent->SetupAttachment(mOverlapCollision);
	mBindChaosPhysicsCollisionEvent = true;
}

void AQPGasPillar::BeginPlay()
{
	UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
	if (UStaticMeshComponent* const proxy = Exchange(mStaticMeshProxy, nullptr))
	{
		proxy->DestroyComponent();
	}
	mOverlapCollision->OnComponentBeginOverlap.AddUniqueDynamic(this, &AQPGasPillar::OnBeginOverlap);
	mOverlapCollision->OnComponentEndOverlap.AddUniqueDynamic(this, &AQPGasPillar::OnEndOverlap);
	Super::BeginPlay();
}

void AQPGasPillar::EndPlay(const EEndPlayReason::Type reason)
{
	UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	SetViewer(nullptr);
	Super::EndPlay(reason);
}

// Near players.

void AQPGasPillar::GainedSignificance_Implementation()
{
	mIsSignificant = true;
	StartNearEffects(*this);
}

void AQPGasPillar::LostSignificance_Implementation()
{
	mIsSignificant = false;
	StopNearEffects(*this);
}

// What the player at this machine sees from inside.

void AQPGasPillar::OnBeginOverlap(UPrimitiveComponent*, AActor* Other, UPrimitiveComponent*, int32, bool, const FHitResult&)
{
	AQPCharacterPlayer* const player = Cast<AQPCharacterPlayer>(Other);
	if (player && player->IsLocallyControlled() && GetDestructibleActorState() == EDestructibleActorState::DSS_Intact)
	{
		SetViewer(player);
	}
}

void AQPGasPillar::OnEndOverlap(UPrimitiveComponent*, AActor* OtherActor, UPrimitiveComponent*, int32)
{
	// Nobody may control the body any more
	if (OtherActor == mViewer.Get(true))
	{
		SetViewer(nullptr);
	}
}

void AQPGasPillar::SetViewer(AQPCharacterPlayer* viewer)
{
	mViewer = viewer;
	const bool isInside = viewer != nullptr;
	if (Exchange(mIsPostProcessVolumeAdded, isInside) != isInside)
	{
		isInside ? GetWorld()->InsertPostProcessVolume(this) : GetWorld()->RemovePostProcessVolume(this);
	}
}

bool AQPGasPillar::EncompassesPoint(FVector, float, float* outDistanceToPoint)
{
	if (outDistanceToPoint)
	{
		*outDistanceToPoint = 0.f;
	}
	return true;
}

FPostProcessVolumeProperties AQPGasPillar::GetProperties() const
{
	// A dead body may lie there while its player is somewhere else
	const bool isSeen = mPostProcessSettings && mViewer.IsValid() && mViewer->IsLocallyControlled();
	return isSeen ? mPostProcessSettings.GetDefaultObject()->GetProperties() : FPostProcessVolumeProperties();
}

// Broken.

void AQPGasPillar::OnDestructibleFractured()
{
	Super::OnDestructibleFractured();
	EndGas();
}

void AQPGasPillar::EndGas()
{
	RemoveGasComponents();
	NotifyGasCloudOfRemoval();
}

void AQPGasPillar::RemoveGasComponents()
{
	UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	SetViewer(nullptr);
	mDotComponent->Deactivate();
	mOverlapCollision->Deactivate();
	mOverlapCollision->SetGenerateOverlapEvents(false);
	TArray<USceneComponent*> effects;
	ForEachComponent<UParticleSystemComponent>(false, [&](UParticleSystemComponent* particles) { effects.Add(particles); });
	ForEachComponent<UAkComponent>(false,
		[&](UAkComponent* sound)
		{
			sound->Stop();
			effects.Add(sound);
		});
	for (USceneComponent* const effect : effects)
	{
		effect->DestroyComponent();
	}
}

void AQPGasPillar::NotifyGasCloudOfRemoval()
{
	if (AQPGasPillarCloud* const cloud = mNearbyGasCloud.Get())
	{
		cloud->NotifyGasPillarDestroyed(this);
	}
	else
	{
		UE_LOG(
			LogGame, Warning, TEXT("GasPillar Destroyed but failed resolve of NearByGasCloud %s"), *mNearbyGasCloud.ToString());
	}
}
