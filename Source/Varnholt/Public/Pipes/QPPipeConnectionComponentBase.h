#pragma once

#include "Buildables/QPConnectionComponent.h"
#include "QPPipeConnectionComponentBase.generated.h"

class AQPHologram;

UENUM(BlueprintType)
enum class EPipeConnectionType : uint8
{
	/** The end of a pipe. */
	PCT_ANY,
	/** The input of a building. */
	PCT_CONSUMER,
	/** The output of a building. */
	PCT_PRODUCER,
	/** Holograms snap to this connection, but it is never connected, for example on pipe supports. */
	PCT_SNAP_ONLY,
	PCT_MAX UMETA(Hidden)
};

/** End of a pipe or tube, or a building's port for a pipe or tube. The server connects pairs of these components. */
UCLASS()
class VARNHOLT_API UQPPipeConnectionComponentBase : public UQPConnectionComponent
{
	GENERATED_BODY()
public:
	UQPPipeConnectionComponentBase();

	void EndPlay(const EEndPlayReason::Type reason) override;
	void OnComponentDestroyed(bool destroyingHierarchy) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintCallable)
	virtual void SetConnection(UQPPipeConnectionComponentBase* other);
	/** Disconnects this component. Unlike TakePartner, also empties the fluid buffers of machines at both ends. */
	UFUNCTION(BlueprintCallable)
	virtual void ClearConnection();
	/** Disconnects this component, and returns the component to which it was connected, or null. Empties no fluid buffers. */
	UQPPipeConnectionComponentBase* TakePartner();
	/** Connected component, or null. */
	UFUNCTION(BlueprintPure)
	UQPPipeConnectionComponentBase* GetConnection() const
	{
		return IsValid(mConnectedComponent.Get()) ? mConnectedComponent.Get() : nullptr;
	}
	UFUNCTION(BlueprintPure)
	bool IsConnected() const { return GetConnection() != nullptr; }

	EPipeConnectionType GetPipeConnectionType() const { return mPipeConnectionType; }
	void SetPipeConnectionType(EPipeConnectionType type) { mPipeConnectionType = type; }
	bool IsSnapOnly() const { return mPipeConnectionType == EPipeConnectionType::PCT_SNAP_ONLY; }
	/** Distance in front of this component at which another connection is attached, in cm. */
	UFUNCTION(BlueprintPure)
	float GetConnectorClearance() const { return mConnectorClearance; }
	void SetConnectorClearance(float clearance) { mConnectorClearance = clearance; }
	FVector GetConnectorLocation(bool withClearance = false) const;
	FVector GetConnectorNormal() const { return GetForwardVector(); }

	bool IsSnappingToDisallowed() const { return mDisallowSnappingTo; }
	void SetDisallowSnappingTo(bool disallow) { mDisallowSnappingTo = disallow; }
	/** Returns true if both connections have the same class, or if the class of one derives from that of the other. */
	bool CanSnapTo(const UQPPipeConnectionComponentBase* other) const
	{
		return other && (other->IsA(GetClass()) || IsA(other->GetClass()));
	}
	bool CanConnectTo(const UQPPipeConnectionComponentBase* other) const;

	// Finding connections near a location (QPPipeConnectionSnapping.cpp)

	/** Returns true if the two can be connected. If not, subclasses can add the reason to `hologram`, which can be null. */
	virtual bool CheckCompatibility(UQPPipeConnectionComponentBase* other, AQPHologram* hologram) const;
	/**
	 * Returns the nearest free connection to which `searching` can snap. It must be within `radius`, or belong to the actor `anyDistance`.
	 */
	static UQPPipeConnectionComponentBase* FindOverlappingConnection(
		const UQPPipeConnectionComponentBase* searching, const FVector& location, const AActor* anyDistance, float radius);
	/** Like FindOverlappingConnection, but `searching` may be null. Then returns null. */
	static UQPPipeConnectionComponentBase* FindCompatibleOverlappingConnection(
		const UQPPipeConnectionComponentBase* searching, const FVector& location, const AActor* anyDistance, float radius);
	/** Client: finds the connected component by its location if it is not replicated yet. Called when a player reaches this end. */
	void UpdateClientCachedConnection();

protected:
	UPROPERTY(EditDefaultsOnly)
	EPipeConnectionType mPipeConnectionType = EPipeConnectionType::PCT_ANY;
	UPROPERTY(EditDefaultsOnly)
	float mConnectorClearance = 0;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<UQPPipeConnectionComponentBase> mConnectedComponent;
	bool mDisallowSnappingTo = false;
};
