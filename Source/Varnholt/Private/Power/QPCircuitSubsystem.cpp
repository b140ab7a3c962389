#include "Power/QPCircuitSubsystem.h"

#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "FactoryTick/QPFactoryTickSettings.h"
#include "Framework/QPGameState.h"
#include "Net/Replication.h"
#include "Power/QPBuildableCircuitBridge.h"
#include "Power/QPCircuit.h"
#include "Power/QPPriorityPowerSwitchInfo.h"
#include "VarnholtLog.h"

bool GCheatNoPower = false;

AQPCircuitSubsystem::AQPCircuitSubsystem()
{
	bReplicates = true;
	bAlwaysRelevant = true;
	// Battery values change in every frame and are sent to all clients, so updates are limited to 5 per second.
	NetUpdateFrequency = 5.f;
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = true;
}

AQPCircuitSubsystem* AQPCircuitSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetCircuitSubsystem() : nullptr;
}

AQPCircuitSubsystem* AQPCircuitSubsystem::GetCircuitSubsystem(UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetCircuitSubsystem() : nullptr;
}

void AQPCircuitSubsystem::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		for (const auto& [id, circuit] : mCircuits)
		{
			if (IsValid(circuit.Get()) && !IsReplicatedSubObjectRegistered(circuit))
			{
				AddReplicatedSubObject(circuit);
			}
		}
	}
}

UQPCircuit* AQPCircuitSubsystem::FindCircuit(int32 circuitID) const
{
	return mCircuits.FindRef(circuitID);
}

void AQPCircuitSubsystem::Tick(float deltaTime)
{
	Super::Tick(deltaTime);
	if (!HasAuthority())
	{
		return;
	}
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	GCheatNoPower = gameState && gameState->GetCheatNoPower();
	RebuildCircuits();
	SettleChangedCircuits();
	TellBridgesOfCircuits();
	// Limits the time of long frames as the factory does. Otherwise, batteries would lose more energy than the machines use.
	TickCircuitGroups(UQPFactoryTickSettings::CutTime(deltaTime).Time);
	TellOfChanges();
}

void AQPCircuitSubsystem::RebuildCircuits()
{
	TArray<int32> affected;
	for (const auto& [id, circuit] : mCircuits)
	{
		if (circuit->mNeedFullRebuild)
		{
			affected.Add(id);
		}
	}
	if (affected.IsEmpty())
	{
		return;
	}
	UE_LOG(LogCircuit, Log, TEXT("Tick, rebuilding %i circuits."), affected.Num());
	while (!affected.IsEmpty())
	{
		const int32 circuitID = affected.Pop();
		check(circuitID != INDEX_NONE);
		RebuildCircuit(circuitID);
	}
	mCircuitBridgesModified = true;
	mCircuitsChanged = true;
}

void AQPCircuitSubsystem::SettleChangedCircuits()
{
	TArray<int32> trivial;
	for (const auto& [id, circuit] : mCircuits)
	{
		if (Exchange(circuit->mHasChanged, false))
		{
			UE_LOG(LogCircuit, Log, TEXT("Tick, circuit '%i' has changed, calling OnCircuitChanged."), id);
			circuit->OnCircuitChanged();
			mCircuitsChanged = true;
			if (circuit->IsTrivial())
			{
				trivial.Add(id);
			}
		}
	}
	UE_CLOG(!trivial.IsEmpty(), LogCircuit, Log, TEXT("Tick, removing %i trivial circuits."), trivial.Num());
	for (const int32 circuitID : trivial)
	{
		check(circuitID != INDEX_NONE);
		RemoveCircuit(circuitID);
	}
}

void AQPCircuitSubsystem::TellBridgesOfCircuits() const
{
	if (mCircuitsChanged)
	{
		for (const TWeakObjectPtr<AQPBuildableCircuitBridge>& bridge : mCircuitBridges)
		{
			if (bridge.IsValid())
			{
				bridge->OnCircuitsRebuilt();
			}
		}
	}
}

void AQPCircuitSubsystem::TickCircuitGroups(float deltaTime)
{
	// If groups turn off switches, rebuilds all groups and checks them again. Ends when no group turns off a switch. Each round includes all
	// groups. Otherwise, a player who turns on the switches of hundreds of groups at once would stop the server for seconds.
	int32 rounds = 0;
	do
	{
		++rounds;
		if (Exchange(mCircuitBridgesModified, false))
		{
			RebuildCircuitGroups();
			mCircuitGroupsRebuilt = true;
		}
		for (UQPCircuitGroup* const group : mCircuitGroups)
		{
			mCircuitBridgesModified |= group->PreTickCircuitGroup(deltaTime);
		}
	} while (mCircuitBridgesModified);
	UE_CLOG(rounds >= 2, LogCircuit, Log, TEXT("Tick, circuit groups rebuilt in %i iterations."), rounds);
	for (UQPCircuitGroup* const group : mCircuitGroups)
	{
		group->TickCircuitGroup(deltaTime);
	}
}

void AQPCircuitSubsystem::TellOfChanges()
{
	if (Exchange(mCircuitsChanged, false))
	{
		mOnCircuitsRebuiltDelegate.Broadcast();
	}
	if (Exchange(mCircuitGroupsRebuilt, false))
	{
		mOnCircuitGroupsRebuiltDelegate.Broadcast();
	}
}

void AQPCircuitSubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPCircuitSubsystem, mReplicatedCircuits);
	DOREPLIFETIME(AQPCircuitSubsystem, mPriorityPowerSwitchInfos);
}

void AQPCircuitSubsystem::PreReplication(IRepChangedPropertyTracker& changedPropertyTracker)
{
	Super::PreReplication(changedPropertyTracker);
	if (Exchange(mReplicatedCircuitsOutdated, false))
	{
		mReplicatedCircuits.Reset();
		for (const auto& [id, circuit] : mCircuits)
		{
			mReplicatedCircuits.Add(circuit);
		}
	}
}

void AQPCircuitSubsystem::OnRep_ReplicatedCircuits()
{
	mCircuits.Reset();
	for (UQPCircuit* const circuit : mReplicatedCircuits)
	{
		if (circuit)
		{
			mCircuits.Add(circuit->GetCircuitID(), circuit);
		}
	}
}

void AQPCircuitSubsystem::Serialize(FArchive& archive)
{
	Super::Serialize(archive);
	if (archive.IsSaveGame())
	{
		archive << mCircuits;
	}
}

void AQPCircuitSubsystem::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	int32 numLost = 0;
	for (auto entry = mCircuits.CreateIterator(); entry; ++entry)
	{
		if (!entry.Value() || !entry.Value()->IsIn(this) || entry.Value()->GetCircuitID() != entry.Key())
		{
			entry.RemoveCurrent();
			++numLost;
		}
	}
	UE_CLOG(numLost > 0, LogGame, Warning,
		TEXT("Cleaned up %d invalid circuits when loading the circuit subsystem. Some of the circuit components might need an "
			 "explicit rebuild to form a valid circuit."),
		numLost);
	mReplicatedCircuitsOutdated = true;
}

void AQPCircuitSubsystem::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	if (!info.IsDisplayOn(TEXT("Circuits")))
	{
		return;
	}
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	const auto beginBlock = [&lines]
	{
		lines.ShiftYDrawPosition(10);
		lines.AddColumnIfNeeded();
	};
	lines.SetFont(GEngine->GetSmallFont());
	lines.SetDrawColor(FColor::White);
	lines.DrawString(GetName());
	beginBlock();
	lines.DrawString(FString::Printf(TEXT("Number of circuits: %i"), mCircuits.Num()), 8);
	lines.DrawString(FString::Printf(TEXT("Number of groups: %i"), mCircuitGroups.Num()), 8);
	lines.DrawString(FString::Printf(TEXT("ID counter: %i"), mIDCounter), 8);
	beginBlock();
	lines.DrawString(TEXT("Circuits"), 8);
	for (const auto& [id, circuit] : mCircuits)
	{
		lines.DrawString(FString::Printf(TEXT("Circuit %i"), id), 16);
		circuit->DisplayDebug(canvas, info, yl, yPos, 24);
	}
	lines.DrawString(TEXT("Circuit Groups"), 8);
	for (int32 index = 0; index < mCircuitGroups.Num(); ++index)
	{
		lines.DrawString(FString::Printf(TEXT("Group %i:"), index), 16);
		mCircuitGroups[index]->DisplayDebug(canvas, info, yl, yPos, 24);
	}
	lines.DrawString(TEXT("Priority Power Switch Infos"), 8);
	for (const AQPPriorityPowerSwitchInfo* const entry : PowerCircuit_GetPriorityPowerSwitchInfos())
	{
		lines.DrawString(FString::Printf(TEXT("Name: '%s', Prio: %i, State: %s"), *entry->GetSwitchName(), entry->GetPriority(),
							 entry->IsSwitchOn() ? TEXT("On") : TEXT("Off")),
			16);
	}
}

void AQPCircuitSubsystem::Debug_DumpCircuitsToLog() const
{
	for (const auto& [id, circuit] : mCircuits)
	{
		circuit->Debug_LogState();
	}
}

void AQPCircuitSubsystem::Debug_RebuildAll()
{
	for (const auto& [id, circuit] : mCircuits)
	{
		circuit->MarkForFullRebuild();
	}
}

bool AQPCircuitSubsystem::Debug_InsertDupe(int32 source, int32 target)
{
	const UQPCircuit* const from = FindCircuit(source);
	UQPCircuit* const to = FindCircuit(target);
	const int32 last = from && to
						   ? from->mComponents.FindLastByPredicate([](const auto& component) { return component != nullptr; })
						   : INDEX_NONE;
	if (last == INDEX_NONE)
	{
		return false;
	}
	to->mComponents.Add(TObjectPtr<UQPCircuitConnectionComponent>(from->mComponents[last]));
	return true;
}
