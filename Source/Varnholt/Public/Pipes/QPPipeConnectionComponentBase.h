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
	/** Previews snap to it; nothing is ever joined. */
	PCT_SNAP_ONLY,
	PCT_MAX UMETA(Hidden)
};

/** Where a pipe or a tube ends, or a building takes one. Joined in pairs, by the server. */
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
	/** For good: what lies in a machine's port is lost. */
	UFUNCTION(BlueprintCallable)
	virtual void ClearConnection();
	/** Parts the two for a moment, for whoever joins the other one again at once. Answers null while there is none. */
	UQPPipeConnectionComponentBase* TakePartner();
	/** Null while there is none. */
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
	/** How far in front of the component the joint is. */
	UFUNCTION(BlueprintPure)
	float GetConnectorClearance() const { return mConnectorClearance; }
	void SetConnectorClearance(float clearance) { mConnectorClearance = clearance; }
	FVector GetConnectorLocation(bool withClearance = false) const;
	FVector GetConnectorNormal() const { return GetForwardVector(); }

	bool IsSnappingToDisallowed() const { return mDisallowSnappingTo; }
	void SetDisallowSnappingTo(bool disallow) { mDisallowSnappingTo = disallow; }
	/** One of them may be of a kind that content derives from the other's. */
	bool CanSnapTo(const UQPPipeConnectionComponentBase* other) const
	{
		return other && (other->IsA(GetClass()) || IsA(other->GetClass()));
	}
	bool CanConnectTo(const UQPPipeConnectionComponentBase* other) const;

	// For previews, and for clients (QPPipeConnectionSnapping.cpp).

	/** Whether the two may be joined. If not, the preview is told why. */
	virtual bool CheckCompatibility(UQPPipeConnectionComponentBase* other, AQPHologram* hologram) const;
	/**
	 * The nearest free one of the searching one's kind, or one that only holds pipes up if that is nearer. Those of the actor may be as far
	 * away as they like.
	 */
	static UQPPipeConnectionComponentBase* FindOverlappingConnection(
		const UQPPipeConnectionComponentBase* searching, const FVector& location, const AActor* anyDistance, float radius);
	/** The same; null without a searching one. */
	static UQPPipeConnectionComponentBase* FindCompatibleOverlappingConnection(
		const UQPPipeConnectionComponentBase* searching, const FVector& location, const AActor* anyDistance, float radius);
	/** Who travels through tubes on a client may reach an end before its partner's name has come: looks who is there. */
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
