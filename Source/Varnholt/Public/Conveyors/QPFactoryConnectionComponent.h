#pragma once

#include "Components/SceneComponent.h"
#include "QPFactoryConnectionComponent.generated.h"

class AQPBuildable;

UENUM(BlueprintType)
enum class EFactoryConnectionConnector : uint8
{
	FCC_CONVEYOR,
	FCC_PIPE
};

UENUM(BlueprintType)
enum class EFactoryConnectionDirection : uint8
{
	FCD_INPUT,
	FCD_OUTPUT,
	FCD_ANY,
	FCD_SNAP_ONLY
};

/** Where a building hands items to the next one. Joined in pairs. */
UCLASS()
class VARNHOLT_API UQPFactoryConnectionComponent : public USceneComponent
{
	GENERATED_BODY()
public:
	bool IsConnected() const { return mHasConnectedComponent; }
	/** The other half of the pair, or null. */
	UQPFactoryConnectionComponent* GetConnection() const { return mConnectedComponent; }
	AQPBuildable* GetOuterBuildable() const { return mOuterBuildable; }
	EFactoryConnectionDirection GetDirection() const { return mDirection; }
	EFactoryConnectionConnector GetConnector() const { return mConnector; }

	/** Joins both halves. Each must be free. */
	void SetConnection(UQPFactoryConnectionComponent* other);
	/** Parts both halves; harmless without a partner. */
	void ClearConnection();

	void OnRegister() override;

	UPROPERTY(EditDefaultsOnly)
	EFactoryConnectionConnector mConnector = EFactoryConnectionConnector::FCC_CONVEYOR;
	UPROPERTY(EditDefaultsOnly)
	EFactoryConnectionDirection mDirection = EFactoryConnectionDirection::FCD_INPUT;

protected:
	UPROPERTY(SaveGame)
	TObjectPtr<UQPFactoryConnectionComponent> mConnectedComponent;
	UPROPERTY()
	TObjectPtr<AQPBuildable> mOuterBuildable;
	UPROPERTY()
	bool mHasConnectedComponent = false;
};
