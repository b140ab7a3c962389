#include "Resources/QPResourceNodeBase.h"

#include "Components/BoxComponent.h"
#include "Components/DecalComponent.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Kismet/GameplayStatics.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPResourceNodeRepresentation.h"
#include "Materials/Material.h"
#include "Net/Replication.h"
#include "Particles/ParticleSystemComponent.h"
#include "TimerManager.h"

AQPResourceNodeBase::AQPResourceNodeBase(const FObjectInitializer&)
{
	mBoxComponent = CreateDefaultSubobject<UBoxComponent>(BoxComponentName);
	if (mBoxComponent)
	{
		mBoxComponent->SetCollisionProfileName(TEXT("Resource"));
		mBoxComponent->SetMobility(EComponentMobility::Static);
		RootComponent = mBoxComponent;
	}
}

void AQPResourceNodeBase::PreInitializeComponents()
{
	Super::PreInitializeComponents();
	UpdateMeshFromDescriptor();
}

void AQPResourceNodeBase::BeginPlay()
{
	Super::BeginPlay();
	if (mAddToSignificanceManager)
	{
		UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
	}
}

void AQPResourceNodeBase::EndPlay(const EEndPlayReason::Type reason)
{
	if (mAddToSignificanceManager)
	{
		UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	}
	Super::EndPlay(reason);
}

void AQPResourceNodeBase::SetIsOccupied(bool occupied)
{
	if (occupied != mIsOccupied)
	{
		mIsOccupied = occupied;
		OnRep_IsOccupied();
		FlushNetDormancy();
	}
}

void AQPResourceNodeBase::OnRep_IsOccupied()
{
	if (mIsOccupied && mHighlightParticleSystemComponent)
	{
		mDoSpawnParticle = false;
		UpdateHighlightParticleSystem();
	}
	AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(this);
	if (manager && mResourceNodeRepresentation)
	{
		manager->UpdateRepresentation(mResourceNodeRepresentation);
	}
	OnIsOccupiedChanged(mIsOccupied);
}

void AQPResourceNodeBase::UpdateUseState_Implementation(
	AQPCharacterPlayer*, const FVector&, UPrimitiveComponent*, FUseState& out_useState)
{
	out_useState.SetUseState(UQPUseState_NonConveyorResource::StaticClass());
}

FText AQPResourceNodeBase::GetLookAtDecription_Implementation(AQPCharacterPlayer*, const FUseState&) const
{
	return FText::Format(NSLOCTEXT("Resource Node", "LookAtDescription_Invalid_Base", "{0}"), GetResourceName());
}

void AQPResourceNodeBase::InitResource(TSubclassOf<UQPResourceDescriptor> resourceClass)
{
	mResourceClass = resourceClass;
}

void AQPResourceNodeBase::SetUpDecal(bool needRegister)
{
	const bool hasDecal = mAllowDecal && UQPResourceDescriptor::GetDecalMaterial(mResourceClass);
	if (!hasDecal && mDecalComponent)
	{
		mDecalComponent->DestroyComponent();
		mDecalComponent = nullptr;
	}
	else if (hasDecal && !mDecalComponent)
	{
		mDecalComponent = NewObject<UDecalComponent>(this);
		mDecalComponent->SetMobility(EComponentMobility::Static);
		mDecalComponent->SetRelativeLocation(FVector(0, 0, -75));
		mDecalComponent->SetRelativeRotation(FRotator(-90, 0, 0));
		mDecalComponent->SetupAttachment(RootComponent);
		if (needRegister)
		{
			mDecalComponent->RegisterComponent();
		}
	}
}

void AQPResourceNodeBase::UpdateMeshFromDescriptor(bool needRegister)
{
	if (IsTemplate())
	{
		return;
	}
	SetUpDecal(needRegister);
	const float size = UQPResourceDescriptor::GetDecalSize(mResourceClass);
	if (mDecalComponent)
	{
		mDecalComponent->SetDecalMaterial(UQPResourceDescriptor::GetDecalMaterial(mResourceClass));
		mDecalComponent->DecalSize = FVector(100, size, size);
	}
	if (mBoxComponent)
	{
		mBoxComponent->SetBoxExtent(FVector(size, size, 100));
	}
}

void AQPResourceNodeBase::UpdateHighlightParticleSystem()
{
	if (!mDoSpawnParticle)
	{
		if (mHighlightParticleSystemComponent)
		{
			mHighlightParticleSystemComponent->DestroyComponent();
			mHighlightParticleSystemComponent = nullptr;
		}
	}
	else if (!mHighlightParticleSystemComponent && mHighlightParticleSystemTemplate)
	{
		mHighlightParticleSystemComponent =
			UGameplayStatics::SpawnEmitterAttached(mHighlightParticleSystemTemplate, RootComponent, NAME_None,
				FVector::ZeroVector, FRotator::ZeroRotator, FVector::OneVector, EAttachLocation::SnapToTarget);
		if (mHighlightParticleSystemComponent)
		{
			mHighlightParticleSystemComponent->SetWorldScale3D(FVector::OneVector);
		}
	}
}

void AQPResourceNodeBase::GainedSignificance_Implementation()
{
	if (!mIsSignificant)
	{
		mIsSignificant = true;
		UpdateHighlightParticleSystem();
		if (mHighlightParticleSystemComponent)
		{
			mHighlightParticleSystemComponent->Activate();
			mHighlightParticleSystemComponent->SetComponentTickEnabled(true);
		}
	}
}

void AQPResourceNodeBase::LostSignificance_Implementation()
{
	if (mIsSignificant)
	{
		mIsSignificant = false;
		if (mHighlightParticleSystemComponent)
		{
			mHighlightParticleSystemComponent->Deactivate();
			mHighlightParticleSystemComponent->SetComponentTickEnabled(false);
		}
	}
}

void AQPResourceNodeBase::ScanResourceNode_Local(float duration)
{
	++mLocalMapReveals;
	UpdateNodeRepresentation();
	if (duration > 0.f)
	{
		FTimerHandle handle;
		GetWorldTimerManager().SetTimer(handle, this, &AQPResourceNodeBase::RemoveResourceNodeScan_Local, duration);
	}
}

void AQPResourceNodeBase::RemoveResourceNodeScan_Local()
{
	mLocalMapReveals = FMath::Max(mLocalMapReveals - 1, 0);
	UpdateNodeRepresentation();
}

void AQPResourceNodeBase::ScanResourceNodeScan_Server()
{
	++mServerMapReveals;
	UpdateNodeRepresentation();
	FlushNetDormancy();
}

void AQPResourceNodeBase::RemoveResourceNodeScan_Server()
{
	if (mServerMapReveals > 0)
	{
		--mServerMapReveals;
		UpdateNodeRepresentation();
		FlushNetDormancy();
	}
}

void AQPResourceNodeBase::UpdateNodeRepresentation()
{
	if (GetNetMode() == NM_DedicatedServer)
	{
		// A dedicated server has no player who could see the marker.
		return;
	}
	AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(this);
	if (!manager)
	{
		if (!GetWorld()->bIsTearingDown)
		{
			GetWorldTimerManager().SetTimerForNextTick(this, &AQPResourceNodeBase::UpdateNodeRepresentation);
		}
		return;
	}
	const bool isOnMap = mServerMapReveals + mLocalMapReveals > 0;
	if (isOnMap && !mResourceNodeRepresentation)
	{
		mResourceNodeRepresentation = NewObject<UQPResourceNodeRepresentation>(manager);
		mResourceNodeRepresentation->SetupResourceNodeRepresentation(this);
		manager->AddRepresentation(mResourceNodeRepresentation);
	}
	else if (!isOnMap && mResourceNodeRepresentation)
	{
		manager->RemoveRepresentation(mResourceNodeRepresentation);
		mResourceNodeRepresentation = nullptr;
	}
}

void AQPResourceNodeBase::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPResourceNodeBase, mIsOccupied);
	DOREPLIFETIME(AQPResourceNodeBase, mServerMapReveals);
	DOREPLIFETIME(AQPResourceNodeBase, mDoSpawnParticle);
}
