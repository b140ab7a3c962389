#pragma once

#include "Buildables/QPConnectionComponent.h"
#include "QPTrainPlatformConnection.generated.h"

class AQPBuildableTrainPlatform;
class UQPRailroadTrackConnectionComponent;

UENUM(BlueprintType)
enum class ETrainPlatformConnectionType : uint8
{
	/** The row of platforms of a station begins here. */
	ETPC_Out,
	ETPC_In,
	ETPC_Neutral
};

/** One end of a platform, where the next platform of the row is connected. */
UCLASS()
class VARNHOLT_API UQPTrainPlatformConnection : public UQPConnectionComponent
{
	GENERATED_BODY()
public:
	/**
	 * Direction along the row of platforms in which this connection faces, 0 or 1. A platform's two connections face in opposite
	 * directions.
	 */
	uint8 GetComponentDirection() const { return mComponentDirection; }
	void SetComponentDirection(uint8 direction) { mComponentDirection = direction & 1; }
	void ReverseComponentDirection() { mComponentDirection ^= 1; }
	ETrainPlatformConnectionType GetConnectionType() const { return mPlatformConnectionStatus; }
	void SetConnectionType(ETrainPlatformConnectionType type) { mPlatformConnectionStatus = type; }

	UQPTrainPlatformConnection* GetConnectedTo() const { return mConnectedTo; }
	/** The following three functions change only this connection, not the one to which it is connected. */
	void SetConnectedTo(UQPTrainPlatformConnection* connection) { mConnectedTo = connection; }
	void AttachToConnection(UQPTrainPlatformConnection* connection);
	void DetachFromConnection() { mConnectedTo = nullptr; }
	/** True if another platform or track is connected at this end. */
	bool IsConnected() const;
	/** Null if a damaged save has put the connection into something else. */
	AQPBuildableTrainPlatform* GetPlatformOwner();
	/** Connection of the platform's track at this end. */
	void SetRailroadTrackConnection(UQPRailroadTrackConnectionComponent* connection) { mRailroadTrackConnection = connection; }

private:
	UPROPERTY(SaveGame)
	uint8 mComponentDirection = 0;
	UPROPERTY(EditAnywhere)
	ETrainPlatformConnectionType mPlatformConnectionStatus = ETrainPlatformConnectionType::ETPC_Out;
	UPROPERTY(SaveGame)
	TObjectPtr<AQPBuildableTrainPlatform> platformOwner;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPRailroadTrackConnectionComponent> mRailroadTrackConnection;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPTrainPlatformConnection> mConnectedTo;
};
