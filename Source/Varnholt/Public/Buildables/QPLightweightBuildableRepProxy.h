#pragma once

#include "Buildables/QPLightweightBuildableBundles.h"
#include "Buildables/QPNetConstructionID.h"
#include "Online/QPBundleRepProxy.h"
#include "QPLightweightBuildableRepProxy.generated.h"

/**
 * Tells one remote player about buildings without actors. The player's controller owns it.
 *
 * New buildings go out in calls of limited size, few of which are under way at a time: a player who joins a large world gets it step by
 * step, and can play meanwhile. What was taken down or painted goes out at once, unless the building itself still has to be sent.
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

	// Server: something has happened to a building.

	void AddConstructedRuntimeDataForIndex(const FLightweightBuildableID& id, const FNetConstructionID& constructionID,
		AActor* instigator, int32 blueprintBuildEffectID);
	void AddRemovedRuntimeDataForIndex(const FLightweightBuildableID& id);
	void AddCustomizationDataForIndex(const FLightweightBuildableID& id, const FFactoryCustomizationData& customizationData);
	/** Whether the player knows everything. */
	bool IsUpToDate() const;

	// Client.

	/** Asks for what is in the bundle, as soon as it can be shown. */
	void NotifyConstructBundleInitialRepReceived(UQPLightweightBuildableConstructionBundle* bundle);
	/** It can be shown from now on. */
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
	/** Whether the building itself still has to be sent: it then goes out as it is by then. */
	bool IsAwaiting(const FLightweightBuildableID& id) const;
	/** False when nothing is left to send: by now all of it has arrived, or has been taken down. */
	bool SendNext(UQPLightweightBuildableConstructionBundle& bundle, int32 maxCount);

	UPROPERTY(Replicated)
	TArray<TObjectPtr<UQPLightweightBuildableConstructionBundle>> mPendingConstructionBundles;
	/** Those with a call under way. */
	UPROPERTY()
	TArray<TObjectPtr<UQPLightweightBuildableConstructionBundle>> mSendingBundles;
	UPROPERTY(Replicated)
	TArray<TObjectPtr<UQPLightweightBuildableRemovalBundle>> mPendingRemovalBundles;
	UPROPERTY(Replicated)
	TArray<TObjectPtr<UQPLightweightCustomizationBundle>> mPendingCustomizationBundle;
};
