#include "Decor/Portals/QPBuildablePortalBase.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/PrimitiveComponent.h"
#include "Curves/CurveFloat.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "HAL/IConsoleManager.h"
#include "Misc/ScopeLock.h"
#include "Net/Replication.h"
#include "Power/QPPowerInfoComponent.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<bool> DebugPortals(TEXT("QPBuildablePortal.Debug"), false,
	TEXT("Show Portal related debug information on teleport. 0 to disable, 1 to enable \n"));

const FName AQPBuildablePortalBase::SurfaceName(TEXT("PortalSurface"));

bool AQPBuildablePortalBase::IsDebugging()
{
	return DebugPortals.GetValueOnGameThread();
}

AQPBuildablePortalBase::AQPBuildablePortalBase(const FObjectInitializer& initializer) : Super(initializer) {}

void AQPBuildablePortalBase::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(AQPBuildablePortalBase, mLinkedPortal, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildablePortalBase, mIsPortalTraversable, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildablePortalBase, mPortalName, pushed);
}

void AQPBuildablePortalBase::BeginPlay()
{
	if (HasAuthority())
	{
		MendLink();
	}
	Super::BeginPlay();
	if (HasAuthority() && !GetBlueprintDesigner())
	{
		AddAsRepresentation();
		ForEachComponent<UPrimitiveComponent>(false,
			[this](UPrimitiveComponent* part)
			{
				if (part->GetFName() == SurfaceName)
				{
					part->OnComponentBeginOverlap.AddUniqueDynamic(this, &AQPBuildablePortalBase::OnSurfaceOverlap);
				}
			});
	}
}

void AQPBuildablePortalBase::EndPlay(const EEndPlayReason::Type reason)
{
	if (HasAuthority())
	{
		if (reason == EEndPlayReason::Destroyed)
		{
			DisconnectLinkedPortal();
		}
		RemoveAsRepresentation();
	}
	Super::EndPlay(reason);
}

void AQPBuildablePortalBase::Dismantle_Implementation()
{
	DisconnectLinkedPortal();
	Super::Dismantle_Implementation();
}

void AQPBuildablePortalBase::MendLink()
{
	if (mLinkedPortal && (!IsValid(mLinkedPortal.Get()) || mLinkedPortal->mLinkedPortal != this))
	{
		UE_LOG(LogFactory, Warning, TEXT("%s was linked to a portal that is not linked to it. The link is gone."), *GetName());
		mLinkedPortal = nullptr;
	}
	if (mIsPortalTraversable && (!mLinkedPortal || !mLinkedPortal->mIsPortalTraversable))
	{
		UE_LOG(LogFactory, Warning, TEXT("%s was open, and the other end was not. It is closed now."), *GetName());
		mIsPortalTraversable = false;
	}
}

// Links to other portals

EQPPortalLinkCandidateState AQPBuildablePortalBase::CanLinkToPortal(const AQPBuildablePortalBase* other) const
{
	if (!IsValid(other))
	{
		return EQPPortalLinkCandidateState::Invalid;
	}
	if (other == this)
	{
		return EQPPortalLinkCandidateState::ThisPortal;
	}
	if (other->mLinkedPortal)
	{
		return other->mLinkedPortal == this ? EQPPortalLinkCandidateState::Available : EQPPortalLinkCandidateState::AlreadyLinked;
	}
	return other->HasPower() ? EQPPortalLinkCandidateState::Available : EQPPortalLinkCandidateState::HasNoPower;
}

void AQPBuildablePortalBase::PopulatePortalLinkCandidates(TArray<FQPPortalLinkCandidate>& out_linkCandidates) const
{
	for (AQPBuildablePortalBase* const portal : TActorRange<AQPBuildablePortalBase>(GetWorld()))
	{
		FQPPortalLinkCandidate& candidate = out_linkCandidates.AddDefaulted_GetRef();
		candidate.Portal = portal;
		candidate.State = CanLinkToPortal(portal);
	}
}

void AQPBuildablePortalBase::MakeLinkToPortal(AQPBuildablePortalBase* otherPortal)
{
	if (!HasAuthority() || mLinkedPortal || !IsStillThere(this) || !IsStillThere(otherPortal) || otherPortal->mLinkedPortal ||
		CanLinkToPortal(otherPortal) != EQPPortalLinkCandidateState::Available)
	{
		return;
	}
	mLinkedPortal = otherPortal;
	otherPortal->mLinkedPortal = this;
	for (AQPBuildablePortalBase* const portal : {this, otherPortal})
	{
		portal->MarkChanged(portal->mLinkedPortal);
		portal->OnRep_LinkedPortal();
	}
	OnMadeLinkToPortal(otherPortal);
	otherPortal->OnMadeLinkToPortal(this);
}

void AQPBuildablePortalBase::DisconnectLinkedPortal()
{
	if (!HasAuthority() || !mLinkedPortal)
	{
		return;
	}
	check(mLinkedPortal->mLinkedPortal == this);
	if (mIsPortalTraversable)
	{
		check(mLinkedPortal->IsPortalTraversable());
		ResetPortalTraversable();
	}
	AQPBuildablePortalBase* const other = mLinkedPortal;
	mLinkedPortal = nullptr;
	other->mLinkedPortal = nullptr;
	for (AQPBuildablePortalBase* const portal : {this, other})
	{
		portal->MarkChanged(portal->mLinkedPortal);
		portal->OnRep_LinkedPortal();
	}
	OnLinkedPortalDisconnected(other);
	other->OnLinkedPortalDisconnected(this);
}

void AQPBuildablePortalBase::OnMadeLinkToPortal(AQPBuildablePortalBase*)
{
	TellHighestPower();
}

void AQPBuildablePortalBase::OnLinkedPortalDisconnected(AQPBuildablePortalBase*)
{
	TellHighestPower();
}

void AQPBuildablePortalBase::OnRep_LinkedPortal()
{
	mOnLinkedPortalChanged.Broadcast(mLinkedPortal);
}

// Traveling

void AQPBuildablePortalBase::MakePortalTraversable()
{
	if (HasAuthority() && !mIsPortalTraversable)
	{
		check(mLinkedPortal != nullptr && mLinkedPortal->mLinkedPortal == this);
		check(!mIsPortalTraversable && !mLinkedPortal->mIsPortalTraversable);
		SetPortalTraversableInternal(true);
		mLinkedPortal->SetPortalTraversableInternal(true);
	}
}

void AQPBuildablePortalBase::ResetPortalTraversable()
{
	if (HasAuthority() && mIsPortalTraversable)
	{
		check(mLinkedPortal != nullptr && mLinkedPortal->GetLinkedPortal() == this);
		check(mIsPortalTraversable && mLinkedPortal->IsPortalTraversable());
		SetPortalTraversableInternal(false);
		mLinkedPortal->SetPortalTraversableInternal(false);
	}
}

void AQPBuildablePortalBase::SetPortalTraversableInternal(bool isNowTraversable)
{
	check(!isNowTraversable || mLinkedPortal != nullptr);
	mIsPortalTraversable = isNowTraversable;
	MarkChanged(mIsPortalTraversable);
	OnRep_PortalTraversable();
}

void AQPBuildablePortalBase::OnRep_PortalTraversable()
{
	mOnPortalTraversableChanged.Broadcast(mIsPortalTraversable);
}

void AQPBuildablePortalBase::OnSurfaceOverlap(UPrimitiveComponent* overlappedComponent, AActor* otherActor,
	UPrimitiveComponent* otherComp, int32 otherBodyIndex, bool isFromSweep, const FHitResult& sweepResult)
{
	AQPCharacterPlayer* const player = Cast<AQPCharacterPlayer>(otherActor);
	if (player && otherComp == player->GetRootComponent() && mIsPortalTraversable)
	{
		// Waits for the end of the movement step that has caused the overlap.
		ScheduleTaskOnMainThread(
			[this, traveller = TWeakObjectPtr<AQPCharacterPlayer>(player)]
			{
				if (traveller.IsValid() && mIsPortalTraversable)
				{
					traveller->StartPortal(this, mLinkedPortal);
				}
			});
	}
}

void AQPBuildablePortalBase::GetPortalSurfaceTransform_Implementation(FTransform& out_portalTransform) const
{
	out_portalTransform = GetActorTransform();
}

double AQPBuildablePortalBase::GetPortalTravelTime(double distance) const
{
	return mPortalTravelTimeOverDistance ? mPortalTravelTimeOverDistance->GetFloatValue(float(distance))
										 : FMath::Clamp(distance * 0.5, 0., 5.);
}

void AQPBuildablePortalBase::OnPlayerTeleportBegin_Implementation(
	AQPCharacterPlayer*, AQPBuildablePortalBase*, float totalTravelDistance)
{
	OnPlayerTeleportOverDistance(totalTravelDistance);
}

void AQPBuildablePortalBase::OnPlayerTeleportComplete_Implementation(
	AQPCharacterPlayer*, AQPBuildablePortalBase*, float totalTravelDistance)
{
	OnPlayerTeleportOverDistance(totalTravelDistance);
}

// Power

void AQPBuildablePortalBase::OnPlayerTeleportOverDistance(float distance)
{
	if (HasAuthority() && HasPower())
	{
		mTeleportPowerConsumption = CalculatePowerConsumptionForDistance(distance);
		mTeleportPowerConsumptionTimeLeft = 1.f;
		UpdatePowerTarget();
	}
}

void AQPBuildablePortalBase::UpdatePowerTarget()
{
	if (mPowerInfo)
	{
		mPowerInfo->SetTargetConsumption(IsProducing() ? GetProducingPowerConsumption() : GetIdlePowerConsumption());
	}
}

float AQPBuildablePortalBase::CalculatePowerConsumptionForDistance(float distance) const
{
	return mPowerConsumptionPerTeleportOverDistance ? mPowerConsumptionPerTeleportOverDistance->GetFloatValue(distance) : 0.f;
}

float AQPBuildablePortalBase::GetEstimatedPowerConsumptionForTeleport() const
{
	if (!mLinkedPortal)
	{
		return 0.f;
	}
	FTransform here;
	FTransform there;
	GetPortalSurfaceTransform(here);
	mLinkedPortal->GetPortalSurfaceTransform(there);
	return CalculatePowerConsumptionForDistance(float(FVector::Dist(here.GetLocation(), there.GetLocation()) * 1e-5));
}

float AQPBuildablePortalBase::GetMaximumPowerConsumption() const
{
	return FMath::Max(GetDefaultProducingPowerConsumption(), GetEstimatedPowerConsumptionForTeleport());
}

float AQPBuildablePortalBase::GetProducingPowerConsumptionBase() const
{
	const float trip = mTeleportPowerConsumptionTimeLeft > 0 ? mTeleportPowerConsumption : 0.f;
	return FMath::Max(GetProducingPowerConsumptionBase_ForPortal(), trip);
}

void AQPBuildablePortalBase::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (!HasAuthority())
	{
		return;
	}
	if (mTeleportPowerConsumptionTimeLeft > 0)
	{
		mTeleportPowerConsumptionTimeLeft -= FMath::Min(mTeleportPowerConsumptionTimeLeft, dt);
		UpdatePowerTarget();
	}
	FQPPortalCachedFactoryTickData data;
	FillCachedFactoryTickData(data);
	FScopeLock lock(&mCachedFactoryTickDataSection);
	mCachedFactoryTickData = data;
}

void AQPBuildablePortalBase::FillCachedFactoryTickData(FQPPortalCachedFactoryTickData& out_data) const
{
	out_data.mCachedHasPower = Factory_HasPower();
	out_data.mCachedIsProducing = IsProducing();
	out_data.mCachedPowerConsumption = GetProducingPowerConsumptionBase_ForPortal();
}

FQPPortalCachedFactoryTickData AQPBuildablePortalBase::GetCachedFactoryTickData_ThreadSafe() const
{
	FScopeLock lock(&mCachedFactoryTickDataSection);
	return mCachedFactoryTickData;
}

// Map and compass

void AQPBuildablePortalBase::SetPortalName(const FText& inPortalName)
{
	if (HasAuthority())
	{
		mPortalName = inPortalName;
		MarkChanged(mPortalName);
		UpdateRepresentation();
	}
}
