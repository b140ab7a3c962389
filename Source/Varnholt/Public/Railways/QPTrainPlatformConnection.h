#pragma once

#include "Buildables/QPConnectionComponent.h"
#include "QPTrainPlatformConnection.generated.h"

class AQPBuildableTrainPlatform;
class UQPRailroadTrackConnectionComponent;

UENUM(BlueprintType)
enum class ETrainPlatformConnectionType : uint8
{
	/** From here a station's platforms follow. */
	ETPC_Out,
	ETPC_In,
	ETPC_Neutral
};

/** One end of a platform, where the next platform of the row stands. */
UCLASS()
class VARNHOLT_API UQPTrainPlatformConnection : public UQPConnectionComponent
{
	GENERATED_BODY()
public:
	/** 0 or 1, the other one at the platform's other end. The same number leads along the whole row. */
	uint8 GetComponentDirection() const { return mComponentDirection; }
	void SetComponentDirection(uint8 direction) { mComponentDirection = direction & 1; }
	void ReverseComponentDirection() { mComponentDirection ^= 1; }
	ETrainPlatformConnectionType GetConnectionType() const { return mPlatformConnectionStatus; }
	void SetConnectionType(ETrainPlatformConnectionType type) { mPlatformConnectionStatus = type; }

	UQPTrainPlatformConnection* GetConnectedTo() const { return mConnectedTo; }
	/** This side only, like the other two. */
	void SetConnectedTo(UQPTrainPlatformConnection* connection) { mConnectedTo = connection; }
	void AttachToConnection(UQPTrainPlatformConnection* connection);
	void DetachFromConnection() { mConnectedTo = nullptr; }
	/** To a platform, or by its track to another one. */
	bool IsConnected() const;
	AQPBuildableTrainPlatform* GetPlatformOwner();
	/** The end of the platform's track below it. */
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
