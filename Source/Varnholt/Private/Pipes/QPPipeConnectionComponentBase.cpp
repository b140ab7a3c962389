#include "Pipes/QPPipeConnectionComponentBase.h"

#include "GameFramework/Actor.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"

UQPPipeConnectionComponentBase::UQPPipeConnectionComponentBase()
{
	SetIsReplicatedByDefault(true);
	SetNetAddressable();
}

void UQPPipeConnectionComponentBase::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_WITH_PARAMS(UQPPipeConnectionComponentBase, mConnectedComponent, FDoRepLifetimeParams{.bIsPushBased = true});
}

void UQPPipeConnectionComponentBase::EndPlay(const EEndPlayReason::Type reason)
{
	if (reason == EEndPlayReason::Destroyed)
	{
		ClearConnection();
	}
	Super::EndPlay(reason);
}

void UQPPipeConnectionComponentBase::OnComponentDestroyed(bool destroyingHierarchy)
{
	ClearConnection();
	Super::OnComponentDestroyed(destroyingHierarchy);
}

void UQPPipeConnectionComponentBase::SetConnection(UQPPipeConnectionComponentBase* other)
{
	if (!GetOwner() || !GetOwner()->HasAuthority())
	{
		return;
	}
	if (!other || other == this)
	{
		UE_LOG(LogGame, Error, TEXT("Attempt to connection pipe component '%s' to %s!"), *GetFullName(),
			other ? TEXT("itself") : TEXT("None"));
		return;
	}
	if (IsConnected() || other->IsConnected())
	{
		UE_LOG(LogGame, Error, TEXT("Failed to connect pipe components '%s' and '%s' as one of them is already connected!"),
			*GetFullName(), *other->GetFullName());
		return;
	}
	GetOwner()->FlushNetDormancy();
	other->GetOwner()->FlushNetDormancy();
	mConnectedComponent = other;
	other->mConnectedComponent = this;
	MARK_PROPERTY_DIRTY_FROM_NAME(UQPPipeConnectionComponentBase, mConnectedComponent, this);
	MARK_PROPERTY_DIRTY_FROM_NAME(UQPPipeConnectionComponentBase, mConnectedComponent, other);
}

void UQPPipeConnectionComponentBase::ClearConnection()
{
	TakePartner();
}

UQPPipeConnectionComponentBase* UQPPipeConnectionComponentBase::TakePartner()
{
	UQPPipeConnectionComponentBase* const other = GetConnection();
	if (!other || !GetOwner() || !GetOwner()->HasAuthority())
	{
		return other;
	}
	other->GetOwner()->FlushNetDormancy();
	GetOwner()->FlushNetDormancy();
	other->mConnectedComponent = nullptr;
	mConnectedComponent = nullptr;
	MARK_PROPERTY_DIRTY_FROM_NAME(UQPPipeConnectionComponentBase, mConnectedComponent, this);
	MARK_PROPERTY_DIRTY_FROM_NAME(UQPPipeConnectionComponentBase, mConnectedComponent, other);
	return other;
}

bool UQPPipeConnectionComponentBase::CanConnectTo(const UQPPipeConnectionComponentBase* other) const
{
	return CanSnapTo(other) && !other->IsConnected() && mPipeConnectionType == EPipeConnectionType::PCT_ANY &&
		   other->mPipeConnectionType != EPipeConnectionType::PCT_SNAP_ONLY;
}

FVector UQPPipeConnectionComponentBase::GetConnectorLocation(bool withClearance) const
{
	return GetComponentLocation() + (withClearance ? GetForwardVector() * double(mConnectorClearance) : FVector::ZeroVector);
}
