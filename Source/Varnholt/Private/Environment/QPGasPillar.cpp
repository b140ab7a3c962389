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
	mBodiesInside.Empty();
	UpdatePostProcessVolume();
	Super::EndPlay(reason);
}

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

// View of the local player inside the gas

void AQPGasPillar::OnBeginOverlap(
	UPrimitiveComponent*, AActor* Other, UPrimitiveComponent* OtherComp, int32, bool, const FHitResult&)
{
	// A character has several colliding components. Only the root component counts, as it does for the gas damage.
	AQPCharacterPlayer* const player = Cast<AQPCharacterPlayer>(Other);
	if (player && OtherComp == player->GetRootComponent() && GetDestructibleActorState() == EDestructibleActorState::DSS_Intact)
	{
		mBodiesInside.AddUnique(player);
		UpdatePostProcessVolume();
	}
}

void AQPGasPillar::OnEndOverlap(UPrimitiveComponent*, AActor*, UPrimitiveComponent* OtherComp, int32)
{
	mBodiesInside.RemoveAll([OtherComp](const TWeakObjectPtr<AQPCharacterPlayer>& body)
		{ return !body.IsValid() || body->GetRootComponent() == OtherComp; });
	UpdatePostProcessVolume();
}

void AQPGasPillar::UpdatePostProcessVolume()
{
	const bool isInside = !mBodiesInside.IsEmpty();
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
	if (!mPostProcessSettings)
	{
		return FPostProcessVolumeProperties();
	}
	FPostProcessVolumeProperties properties = mPostProcessSettings.GetDefaultObject()->GetProperties();
	// Calculated in each call, because no event reports when a character becomes locally controlled.
	properties.bIsEnabled = mBodiesInside.ContainsByPredicate(
		[](const TWeakObjectPtr<AQPCharacterPlayer>& body) { return body.IsValid() && body->IsLocallyControlled(); });
	return properties;
}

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
	mBodiesInside.Empty();
	UpdatePostProcessVolume();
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
