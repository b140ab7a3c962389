#include "Buildables/QPLightweightBuildableRepProxy.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "HAL/IConsoleManager.h"
#include "Misc/CoreGlobals.h"
#include "Net/Replication.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Recipes/QPRecipe.h"

static TAutoConsoleVariable<int32> MaxNumConstructDataPerSend(TEXT("QP.Lightweight.MaxNumConstructDataPerSend"), 256,
	TEXT("The maximum number of construct data items we sent to client in a single RPC \n"),
	ECVF_RenderThreadSafe | ECVF_Scalability);
static TAutoConsoleVariable<int32> MaxNumReliableSends(TEXT("QP.Lightweight.MaxNumReliableSends"), 3,
	TEXT("The maximum number of reliable packets we sent to client from the ligghtweight subsystem (more = faster join but more "
		 "risk for reliable overflow) \n"),
	ECVF_RenderThreadSafe | ECVF_Scalability);

/** Maximum number of buildings in one remote call. Keeps the call below the size limit of 16 MiB. */
static constexpr int32 MaxItemsInCall = 65536;

AQPLightweightBuildableRepProxy::AQPLightweightBuildableRepProxy()
{
	NetCullDistanceSquared = 1e12f;
	NetPriority = 0.1f;
}

void AQPLightweightBuildableRepProxy::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPLightweightBuildableRepProxy, mPendingConstructionBundles);
	DOREPLIFETIME(AQPLightweightBuildableRepProxy, mPendingRemovalBundles);
	DOREPLIFETIME(AQPLightweightBuildableRepProxy, mPendingCustomizationBundle);
}

void AQPLightweightBuildableRepProxy::BeginPlay()
{
	Super::BeginPlay();
	AQPLightweightBuildableSubsystem* const subsystem = AQPLightweightBuildableSubsystem::Get(GetWorld());
	if (!subsystem)
	{
		return;
	}
	if (!HasAuthority())
	{
		subsystem->NotifyRepProxyCreated(this);
		return;
	}
	subsystem->RegisterReplicationProxy(this);
	for (const TSubclassOf<AQPBuildable>& buildableClass : subsystem->GetBuildableClasses())
	{
		const int32 count = subsystem->GetRecords(buildableClass).Num();
		if (count > 0)
		{
			UQPLightweightBuildableConstructionBundle* const bundle = AddBundleOf(buildableClass, mPendingConstructionBundles);
			bundle->mMaxSize = bundle->mEndRepIndex = count;
		}
	}
}

void AQPLightweightBuildableRepProxy::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	if (AQPLightweightBuildableSubsystem* const subsystem = AQPLightweightBuildableSubsystem::Get(GetWorld()))
	{
		subsystem->UnregisterReplicationProxy(this);
	}
}

template <typename T>
T* AQPLightweightBuildableRepProxy::AddBundleOf(TSubclassOf<AQPBuildable> buildableClass, TArray<TObjectPtr<T>>& bundles)
{
	T* const bundle = AddBundle(bundles);
	bundle->mBuildableClass = buildableClass;
	return bundle;
}

void AQPLightweightBuildableRepProxy::AddConstructedRuntimeDataForIndex(
	const FLightweightBuildableID& id, const FNetConstructionID& constructionID, AActor* instigator, int32 blueprintBuildEffectID)
{
	// Sends the construction ID only to the client that placed the building, because it is unique only within this client.
	const APlayerController* const controller = GetOwner<APlayerController>();
	const AQPPlayerState* const player = controller ? controller->GetPlayerState<AQPPlayerState>() : nullptr;
	const bool isBuilder = constructionID.IsValid() && player && int8(player->GetSlotNum()) == constructionID.NetPlayerID;
	// A client that confirms nothing gets no further bundles, only longer ones. Otherwise, they would slow down the server more and more.
	constexpr int32 MaxBundles = 2000;
	const bool isFull = mPendingConstructionBundles.Num() >= MaxBundles;
	const TObjectPtr<UQPLightweightBuildableConstructionBundle>* const found = mPendingConstructionBundles.FindByPredicate(
		[&](const UQPLightweightBuildableConstructionBundle* other)
		{
			// If the ID was added to a bundle that the client already has, it could be lost, because the server soon deletes that bundle.
			const bool isSameBuild = other->mConstructionInstigator == instigator &&
									 other->mBlueprintBuildEffectIndex == blueprintBuildEffectID &&
									 (!isBuilder || other->mCreatedFrame == GFrameCounter);
			return other->mBuildableClass == id.BuildableClass && other->mEndRepIndex == id.RuntimeIndex &&
				   (isFull || isSameBuild);
		});
	UQPLightweightBuildableConstructionBundle* bundle = found ? found->Get() : nullptr;
	if (!bundle)
	{
		bundle = AddBundleOf(id.BuildableClass, mPendingConstructionBundles);
		bundle->mConstructionInstigator = instigator;
		bundle->mBlueprintBuildEffectIndex = blueprintBuildEffectID;
		bundle->mMaxSize = id.RuntimeIndex + 1;
		bundle->mCurrentRepIndex = id.RuntimeIndex;
		bundle->mCreatedFrame = GFrameCounter;
	}
	bundle->mEndRepIndex = id.RuntimeIndex + 1;

	if (isBuilder)
	{
		bundle->mIncomingNetConstructIds.Add(constructionID.Client_ID);
	}
}

bool AQPLightweightBuildableRepProxy::IsAwaiting(const FLightweightBuildableID& id) const
{
	return mPendingConstructionBundles.ContainsByPredicate([&id](const UQPLightweightBuildableConstructionBundle* bundle)
		{ return bundle->mBuildableClass == id.BuildableClass && bundle->IsAwaiting(id.RuntimeIndex); });
}

template <typename T>
T& AQPLightweightBuildableRepProxy::FindOrAddBundle(TArray<TObjectPtr<T>>& bundles, TSubclassOf<AQPBuildable> buildableClass)
{
	const TObjectPtr<T>* const found =
		bundles.FindByPredicate([buildableClass](const T* bundle) { return bundle->mBuildableClass == buildableClass; });
	return found ? **found : *AddBundleOf(buildableClass, bundles);
}

void AQPLightweightBuildableRepProxy::AddRemovedRuntimeDataForIndex(const FLightweightBuildableID& id)
{
	if (IsAwaiting(id))
	{
		return;
	}
	UQPLightweightBuildableRemovalBundle& bundle = FindOrAddBundle(mPendingRemovalBundles, id.BuildableClass);
	FLightweightBuildableRemovalArray& removals = bundle.mLightweightBuildableRemovalArray;
	FLightweightBuildableRemovalItem& item = removals.Items.AddDefaulted_GetRef();
	item.Index = id.RuntimeIndex;
	removals.MarkItemDirty(item);
	bundle.mFullSize++;
}

void AQPLightweightBuildableRepProxy::AddCustomizationDataForIndex(
	const FLightweightBuildableID& id, const FFactoryCustomizationData& customizationData)
{
	if (IsAwaiting(id))
	{
		return;
	}
	UQPLightweightCustomizationBundle& bundle = FindOrAddBundle(mPendingCustomizationBundle, id.BuildableClass);
	FLightweightBuildableCustomizationArray& customizations = bundle.mLightweightCustomizationArray;
	int32& place = bundle.mItemOfIndex.FindOrAdd(id.RuntimeIndex, INDEX_NONE);
	if (place == INDEX_NONE)
	{
		place = customizations.Items.AddDefaulted();
	}
	FLightweightBuildableCustomizationItem& item = customizations.Items[place];
	item.Index = id.RuntimeIndex;
	item.CustomizationData = customizationData;
	item.NumChanges++;
	customizations.MarkItemDirty(item);
	bundle.mFullSize++;
}

bool AQPLightweightBuildableRepProxy::IsUpToDate() const
{
	return mPendingConstructionBundles.IsEmpty() && mPendingRemovalBundles.IsEmpty() && mPendingCustomizationBundle.IsEmpty();
}

void AQPLightweightBuildableRepProxy::Tick(float dt)
{
	Super::Tick(dt);
	if (!HasAuthority())
	{
		return;
	}
	const int32 maxCount = FMath::Clamp(MaxNumConstructDataPerSend.GetValueOnGameThread(), 1, MaxItemsInCall);
	const int32 maxSends = FMath::Max(MaxNumReliableSends.GetValueOnGameThread(), 1);
	for (int32 index = 0; index < mPendingConstructionBundles.Num() && mSendingBundles.Num() < maxSends; ++index)
	{
		UQPLightweightBuildableConstructionBundle* const bundle = mPendingConstructionBundles[index];
		if (!bundle->mClientHasReceivedInitial || mSendingBundles.Contains(bundle))
		{
			continue;
		}
		if (SendNext(*bundle, maxCount))
		{
			mSendingBundles.Add(bundle);
		}
		else
		{
			RetireBundle(mPendingConstructionBundles, bundle);
			--index;
		}
	}
}

bool AQPLightweightBuildableRepProxy::SendNext(UQPLightweightBuildableConstructionBundle& bundle, int32 maxCount)
{
	const AQPLightweightBuildableSubsystem* const subsystem = AQPLightweightBuildableSubsystem::Get(GetWorld());
	FLightweightBuildableReplicationItems items;
	items.Records = subsystem->GetRecords(bundle.mBuildableClass);
	items.FirstIndex = bundle.mCurrentRepIndex;
	int32 count = 0;
	for (; !bundle.IsSent() && count < maxCount; ++bundle.mCurrentRepIndex)
	{
		count += items.Records[bundle.mCurrentRepIndex].IsValid();
	}
	items.EndIndex = bundle.mCurrentRepIndex;
	if (count > 0)
	{
		Client_SendConstructionBundle(&bundle, items);
	}
	return count > 0;
}

void AQPLightweightBuildableRepProxy::Client_SendConstructionBundle_Implementation(
	UQPLightweightBuildableConstructionBundle* bundle, const FLightweightBuildableReplicationItems& Items)
{
	AQPLightweightBuildableSubsystem* const subsystem = AQPLightweightBuildableSubsystem::Get(GetWorld());
	if (!bundle || !subsystem)
	{
		return;
	}
	for (const FLightweightBuildableReplicationItem& item : Items.Items)
	{
		subsystem->AddFromReplicatedData(
			bundle->mBuildableClass, item, bundle->mMaxSize, bundle->mConstructionInstigator, bundle->mBlueprintBuildEffectIndex);
	}
	subsystem->LinkBlueprintsToArrivedBuildings();
	Server_NotifyBundleBunchReceived(bundle);
}

void AQPLightweightBuildableRepProxy::NotifyConstructBundleInitialRepReceived(UQPLightweightBuildableConstructionBundle* bundle)
{
	const AQPLightweightBuildableSubsystem* const subsystem = AQPLightweightBuildableSubsystem::Get(GetWorld());
	if (subsystem && subsystem->IsReadyForReplicatedData() && !Exchange(bundle->mClientHasReceivedInitial, true))
	{
		Server_NotifyBundleInitialRepReceived(bundle);
	}
}

void AQPLightweightBuildableRepProxy::AcceptBundles()
{
	for (UQPLightweightBuildableConstructionBundle* const bundle : mPendingConstructionBundles)
	{
		if (bundle && bundle->mBuildableClass)
		{
			NotifyConstructBundleInitialRepReceived(bundle);
		}
	}
}

// Messages in which the client confirms received bundles. The server checks them, because a modified client may name any bundle.

QP_SERVER_CALL(AQPLightweightBuildableRepProxy, Server_NotifyBundleInitialRepReceived).EvenDead().PerSecond(1000);
void AQPLightweightBuildableRepProxy::Server_NotifyBundleInitialRepReceived_Implementation(
	UQPLightweightBuildableConstructionBundle* bundle)
{
	if (mPendingConstructionBundles.Contains(bundle))
	{
		bundle->mClientHasReceivedInitial = true;
	}
}

QP_SERVER_CALL(AQPLightweightBuildableRepProxy, Server_NotifyBundleBunchReceived).EvenDead().PerSecond(1000);
void AQPLightweightBuildableRepProxy::Server_NotifyBundleBunchReceived_Implementation(
	UQPLightweightBuildableConstructionBundle* bundle)
{
	mSendingBundles.Remove(bundle);
}

QP_SERVER_CALL(AQPLightweightBuildableRepProxy, Server_NotifyRemovalBundleReplicated).EvenDead().PerSecond(1000);
void AQPLightweightBuildableRepProxy::Server_NotifyRemovalBundleReplicated_Implementation(
	int32 clientCount, UQPLightweightBuildableRemovalBundle* removalBundle)
{
	if (mPendingRemovalBundles.Contains(removalBundle) && clientCount == removalBundle->mFullSize)
	{
		RetireBundle(mPendingRemovalBundles, removalBundle);
	}
}

QP_SERVER_CALL(AQPLightweightBuildableRepProxy, Server_NotifyCustomizationBundleReplicated).EvenDead().PerSecond(1000);
void AQPLightweightBuildableRepProxy::Server_NotifyCustomizationBundleReplicated_Implementation(
	int32 clientCount, UQPLightweightCustomizationBundle* customizationBundle)
{
	if (mPendingCustomizationBundle.Contains(customizationBundle) && clientCount == customizationBundle->mFullSize)
	{
		RetireBundle(mPendingCustomizationBundle, customizationBundle);
	}
}
