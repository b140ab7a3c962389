#pragma once

#include "Pipes/QPBuildablePassthroughBase.h"
#include "QPBuildablePassthrough.generated.h"

class UQPConnectionComponent;

/** For lifts or pipes. What was built into either end is taken down together with it. */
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

	/** What may be built into it. */
	TSubclassOf<UQPConnectionComponent> GetConnectionClass() const { return mConnectionComponentClass; }

	// Server: what is built into it.

	void SetTopSnappedConnection(UQPConnectionComponent* connection);
	void SetBottomSnappedConnection(UQPConnectionComponent* connection);
	void OnAttachedBuildableDismantled(const AQPBuildable* buildable);
	/** Another building goes on there with this end. */
	void OnAttachedBuildableReplaced(const AQPBuildable* buildable, UQPConnectionComponent* connection);
	/** False when both ends are taken. Otherwise where the next building may go on; zero while either end will do. */
	bool GetValidAttachDirection(FVector& out_direction) const;
	UQPConnectionComponent* GetBottomSnappedConnection() const { return mBottomSnappedConnection; }
	UQPConnectionComponent* GetTopSnappedConnection() const { return mTopSnappedConnection; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPConnectionComponent> mConnectionComponentClass;

private:
	/** What is built into it, the lower one first. */
	TArray<AActor*, TInlineAllocator<2>> GetSnappedActors() const;

	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<UQPConnectionComponent> mBottomSnappedConnection;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<UQPConnectionComponent> mTopSnappedConnection;
};
