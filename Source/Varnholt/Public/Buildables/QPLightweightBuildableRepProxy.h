#pragma once

#include "Buildables/QPLightweightBuildableBundles.h"
#include "Buildables/QPNetConstructionID.h"
#include "Online/QPBundleRepProxy.h"
#include "QPLightweightBuildableRepProxy.generated.h"

/**
 * Replicates lightweight buildings to one remote player. Owned by the player's controller.
 *
 * New buildings are sent in calls of limited size, only a few of which are pending at a time. So a player who joins a large world receives
 * it step by step and can already play. Changes to buildings are sent immediately, unless the building itself still has to be sent.
 */
UCLASS(Config = Engine)
class VARNHOLT_API AQPLightweightBuildableRepProxy : public AQPBundleRepProxy
{
	GENERATED_BODY()
public:
	AQPLightweightBuildableRepProxy();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;

	// Called on the server when a building was built, removed or recolored

	void AddConstructedRuntimeDataForIndex(const FLightweightBuildableID& id, const FNetConstructionID& constructionID,
		AActor* instigator, int32 blueprintBuildEffectID);
	void AddRemovedRuntimeDataForIndex(const FLightweightBuildableID& id);
	void AddCustomizationDataForIndex(const FLightweightBuildableID& id, const FFactoryCustomizationData& customizationData);
	/** Returns true if the client has received all buildings and changes. */
	bool IsUpToDate() const;

	// Client

	/** Tells the server to send this bundle. If this client cannot show buildings yet, AcceptBundles() repeats the call. */
	void NotifyConstructBundleInitialRepReceived(UQPLightweightBuildableConstructionBundle* bundle);
	/** Called as soon as this client can show buildings. Calls the function above for each bundle. */
	void AcceptBundles();

	UFUNCTION(Server, Reliable)
	void Server_NotifyRemovalBundleReplicated(int32 clientCount, UQPLightweightBuildableRemovalBundle* removalBundle);
	UFUNCTION(Server, Reliable)
	void Server_NotifyCustomizationBundleReplicated(int32 clientCount, UQPLightweightCustomizationBundle* customizationBundle);

private:
	UFUNCTION(Client, Reliable)
	void Client_SendConstructionBundle(
		UQPLightweightBuildableConstructionBundle* bundle, const FLightweightBuildableReplicationItems& Items);
	UFUNCTION(Server, Reliable)
	void Server_NotifyBundleInitialRepReceived(UQPLightweightBuildableConstructionBundle* bundle);
	UFUNCTION(Server, Reliable)
	void Server_NotifyBundleBunchReceived(UQPLightweightBuildableConstructionBundle* bundle);

	template <typename T>
	T* AddBundleOf(TSubclassOf<AQPBuildable> buildableClass, TArray<TObjectPtr<T>>& bundles);
	template <typename T>
	T& FindOrAddBundle(TArray<TObjectPtr<T>>& bundles, TSubclassOf<AQPBuildable> buildableClass);
	/** Returns true if the building was not sent yet. Its changes then need no separate message. */
	bool IsAwaiting(const FLightweightBuildableID& id) const;
	/** Sends the next buildings of the bundle, at most maxCount. Returns false if nothing was sent. */
	bool SendNext(UQPLightweightBuildableConstructionBundle& bundle, int32 maxCount);

	UPROPERTY(Replicated)
	TArray<TObjectPtr<UQPLightweightBuildableConstructionBundle>> mPendingConstructionBundles;
	/** Bundles that pause until the client has confirmed the last buildings that were sent */
	UPROPERTY()
	TArray<TObjectPtr<UQPLightweightBuildableConstructionBundle>> mSendingBundles;
	UPROPERTY(Replicated)
	TArray<TObjectPtr<UQPLightweightBuildableRemovalBundle>> mPendingRemovalBundles;
	UPROPERTY(Replicated)
	TArray<TObjectPtr<UQPLightweightCustomizationBundle>> mPendingCustomizationBundle;
};
