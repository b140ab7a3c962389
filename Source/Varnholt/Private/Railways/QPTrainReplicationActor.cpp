#include "Railways/QPTrainReplicationActor.h"

#include "Components/SceneComponent.h"
#include "Engine/World.h"
#include "Net/Replication.h"
#include "Railways/QPRailroadVehicle.h"

TMulticastDelegate<void(AQPTrainReplicationActor*)> AQPTrainReplicationActor::OnTrainReplicationActorAdded;
TMulticastDelegate<void(AQPTrainReplicationActor*)> AQPTrainReplicationActor::OnTrainReplicationActorRemoved;

AQPTrainReplicationActor::AQPTrainReplicationActor()
{
	bReplicates = true;
	// Low, because clients calculate the movement between two updates.
	NetUpdateFrequency = 10;
	SetRootComponent(CreateDefaultSubobject<USceneComponent>(TEXT("Root")));
}

void AQPTrainReplicationActor::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPTrainReplicationActor, mVehicles);
	DOREPLIFETIME(AQPTrainReplicationActor, mLastServerSimulationState);
}

void AQPTrainReplicationActor::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		OnTrainReplicationActorAdded.Broadcast(this);
	}
}

void AQPTrainReplicationActor::EndPlay(const EEndPlayReason::Type reason)
{
	if (HasAuthority())
	{
		OnTrainReplicationActorRemoved.Broadcast(this);
	}
	mVehicles.Empty();
	if (!HasAuthority())
	{
		mOnVehiclesChanged.Broadcast();
	}
	Super::EndPlay(reason);
}

void AQPTrainReplicationActor::SetVehicles(const TArray<TObjectPtr<AQPRailroadVehicle>>& vehicles)
{
	check(!HasActorBegunPlay());
	check(mVehicles.IsEmpty());
	mVehicles = vehicles;
}

void AQPTrainReplicationActor::SetServerSimulationState(const FTrainReplicatedSimulationData& state)
{
	check(HasAuthority());
	mLastServerSimulationState = state;
}

void AQPTrainReplicationActor::OnRep_LastServerSimulationState()
{
	mLastServerSimulationState.ReceiveTime = GetWorld()->GetTimeSeconds();
}

bool FTrainReplicatedSimulationData::IsValid() const
{
	return ReceiveTime > 0 && ::IsValid(FirstVehicle.Get()) && FirstVehiclePosition.IsValid();
}
