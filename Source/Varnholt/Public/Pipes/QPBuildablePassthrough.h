#pragma once

#include "Pipes/QPBuildablePassthroughBase.h"
#include "QPBuildablePassthrough.generated.h"

class UQPConnectionComponent;

/** A hole in a floor through which a lift or a pipe leads. Buildings connected to its ends are dismantled with it. */
UCLASS()
class VARNHOLT_API AQPBuildablePassthrough : public AQPBuildablePassthroughBase
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const override;
	void StartIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) override;
	void StopIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) override;
	void GetIgnoredBuildablesForClearance(TArray<AQPBuildable*>& inout_buildables) const override;

	/** Class of the connections that can snap to the ends of this passthrough. */
	TSubclassOf<UQPConnectionComponent> GetConnectionClass() const { return mConnectionComponentClass; }

	// Buildings at the ends, server only

	void SetTopSnappedConnection(UQPConnectionComponent* connection);
	void SetBottomSnappedConnection(UQPConnectionComponent* connection);
	void OnAttachedBuildableDismantled(const AQPBuildable* buildable);
	/**
	 * Called when another building has replaced the attached one. `connection` is the connection of the new building at this passthrough.
	 */
	void OnAttachedBuildableReplaced(const AQPBuildable* buildable, UQPConnectionComponent* connection);
	/** Returns false if both ends are occupied. out_direction is the direction of the free end, or zero if both are free. */
	bool GetValidAttachDirection(FVector& out_direction) const;
	UQPConnectionComponent* GetBottomSnappedConnection() const { return mBottomSnappedConnection; }
	UQPConnectionComponent* GetTopSnappedConnection() const { return mTopSnappedConnection; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPConnectionComponent> mConnectionComponentClass;

private:
	/** Returns the buildings at the ends, the lower one first. */
	TArray<AActor*, TInlineAllocator<2>> GetSnappedActors() const;

	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<UQPConnectionComponent> mBottomSnappedConnection;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<UQPConnectionComponent> mTopSnappedConnection;
};
