#include "Power/QPCircuit.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "Net/Replication.h"
#include "Online/InteractingPlayers.h"
#include "Power/QPBuildableCircuitBridge.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Power/QPCircuitSubsystem.h"
#include "VarnholtLog.h"

void UQPCircuit::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPCircuit, mCircuitID);
	DOREPLIFETIME_WITH_PARAMS(UQPCircuit, mPropertyReplicator, FDoRepLifetimeParams{.bIsPushBased = true});
}

void UQPCircuit::BeginDestroy()
{
	mCircuitID = INDEX_NONE;
	mComponents.Empty();
	Super::BeginDestroy();
}

AQPCircuitSubsystem* UQPCircuit::GetOwningCircuitSubsystem() const
{
	AQPCircuitSubsystem* const subsystem = Cast<AQPCircuitSubsystem>(GetOuter());
	UE_CLOG(!subsystem, LogGame, Warning, TEXT("%s::GetCircuitSubsystem failed cause no outer found."), *GetName());
	return subsystem;
}

UWorld* UQPCircuit::GetWorld() const
{
	const AActor* const owner = Cast<AActor>(GetOuter());
	return owner ? owner->GetWorld() : nullptr;
}

bool UQPCircuit::HasAuthority() const
{
	const AActor* const owner = Cast<AActor>(GetOuter());
	UE_CLOG(!owner, LogGame, Warning, TEXT("%s::HasAuthority failed cause no outer found."), *GetName());
	return owner && owner->HasAuthority();
}

// Connections in the circuit

void UQPCircuit::AddComponent(UQPCircuitConnectionComponent* component)
{
	component->mIndexInCircuit = mComponents.Add(component);
}

void UQPCircuit::LeaveGap(UQPCircuitConnectionComponent* component)
{
	const int32 index = Exchange(component->mIndexInCircuit, INDEX_NONE);
	if (mComponents.IsValidIndex(index) && mComponents[index] == component)
	{
		mComponents[index] = nullptr;
		++mNumGaps;
	}
}

void UQPCircuit::CloseGaps()
{
	int32 count = 0;
	for (UQPCircuitConnectionComponent* const component : mComponents)
	{
		if (component)
		{
			component->mIndexInCircuit = count;
			mComponents[count++] = component;
		}
	}
	mComponents.SetNum(count);
	mNumGaps = 0;
}

bool UQPCircuit::IsTrivial() const
{
	return !mComponents.ContainsByPredicate([](const UQPCircuitConnectionComponent* component)
		{ return component && component->GetOwner() && component->GetOwner()->IsA<AQPBuildableCircuitBridge>(); });
}

void UQPCircuit::MarkAsChanged()
{
	UE_LOG(LogCircuit, Log, TEXT("%s::MarkAsChanged, circuit '%i' marked as changed."), *GetName(), mCircuitID);
	mHasChanged = true;
}

void UQPCircuit::MarkForFullRebuild()
{
	UE_LOG(LogCircuit, Log, TEXT("%s::MarkForFullRebuild, circuit '%i' marked for full rebuild."), *GetName(), mCircuitID);
	mNeedFullRebuild = true;
}

void UQPCircuit::Serialize(FArchive& archive)
{
	if (!archive.IsSaveGame() || !archive.IsSaving())
	{
		Super::Serialize(archive);
		return;
	}
	// Saves neither null entries nor transient connections. The owners of transient connections create them again after loading.
	const TArray<TObjectPtr<UQPCircuitConnectionComponent>> all = mComponents;
	mComponents.RemoveAll(
		[](const UQPCircuitConnectionComponent* component) { return !component || component->HasAnyFlags(RF_Transient); });
	Super::Serialize(archive);
	mComponents = all;
}

void UQPCircuit::PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	// Removes the duplicates that Debug_InsertDupe has added for tests.
	for (int32 index = 0; index < mComponents.Num(); ++index)
	{
		const UQPCircuitConnectionComponent* const component = mComponents[index];
		if (component && (component->mIndexInCircuit != index || component->GetCircuitID() != mCircuitID))
		{
			mComponents[index] = nullptr;
			++mNumGaps;
		}
	}
}

void UQPCircuit::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	WarnOfLoadedNulls(mComponents.RemoveAll([](const auto& component) { return !component; }), TEXT("mComponents"));
	const AQPCircuitSubsystem* const subsystem = GetTypedOuter<AQPCircuitSubsystem>();
	if (subsystem && subsystem->FindCircuit(mCircuitID) != this)
	{
		// This circuit is not registered in the subsystem, so it must not keep any connections.
		mComponents.Empty();
	}

	// Removes duplicate connections. If several circuits list the same connection, the first one keeps it.
	TSet<UQPCircuitConnectionComponent*> own;
	own.Reserve(mComponents.Num());
	mComponents.RemoveAll(
		[&](UQPCircuitConnectionComponent* component)
		{
			if (component->GetCircuitID() != INDEX_NONE)
			{
				UE_LOG(LogCircuit, Warning,
					TEXT("UQPCircuit::PostLoadGame, Circuit '%i' contains '%s' which is also in circuit '%i'."), mCircuitID,
					*component->GetDebugName(), component->GetCircuitID());
				return true;
			}
			bool isKnown = false;
			own.Add(component, &isKnown);
			UE_CLOG(isKnown, LogCircuit, Warning, TEXT("UQPCircuit::PostLoadGame, Circuit '%i' contains a duplicate '%s'."),
				mCircuitID, *component->GetDebugName());
			return isKnown;
		});
	CloseGaps();
	mNeedFullRebuild = true;
	UE_LOG(LogCircuit, Log, TEXT("UQPCircuit::PostLoadGame, Circuit '%i' loaded, with %i components."), mCircuitID,
		mComponents.Num());
	for (UQPCircuitConnectionComponent* const component : mComponents)
	{
		component->SetCircuitID(mCircuitID);
	}
}

void UQPCircuit::RegisterInteractingPlayer(AQPCharacterPlayer* player)
{
	mInteractingPlayers.Add(player);
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
}

void UQPCircuit::UnregisterInteractingPlayer(AQPCharacterPlayer* player)
{
	// Removes only one entry. A building with several connections to this circuit registers the player once for each of them.
	mInteractingPlayers.RemoveSingle(player);
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
}

bool UQPCircuit::IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty*) const
{
	return IsPlayerAmong(*connection, mInteractingPlayers);
}

void UQPCircuit::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo&, float&, float&, float indent)
{
	canvas->DisplayDebugManager.DrawString(FString::Printf(TEXT("Components %i"), GetNumComponents()), indent);
}

void UQPCircuit::Debug_LogState() const
{
	UE_LOG(LogGame, Log, TEXT("UQPCircuit::Debug_LogState, Circuit '%i' with %i components."), mCircuitID, mComponents.Num());
	for (const UQPCircuitConnectionComponent* const component : mComponents)
	{
		UE_LOG(LogGame, Log, TEXT("    Component '%s'"), component ? *component->GetDebugName() : TEXT("null"));
	}
}
