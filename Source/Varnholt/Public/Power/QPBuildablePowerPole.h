#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildablePowerPole.generated.h"

class UQPCircuitConnectionComponent;
class UQPColoredInstanceMeshProxy;
class UQPPowerCircuit;
class UQPPowerConnectionComponent;
class UUserWidget;
class UWidgetComponent;

UENUM(BlueprintType)
enum class EPowerPoleType : uint8
{
	PPT_POLE,
	PPT_WALL,
	PPT_WALL_DOUBLE,
	PPT_TOWER
};

/** Carries wires. Neither consumes nor produces power. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePowerPole : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildablePowerPole();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void Dismantle_Implementation() override;
	bool ShouldBeConsideredForBase_Implementation() override { return false; }
	void StartIsLookedAtForConnection(
		AQPCharacterPlayer* byCharacter, UQPCircuitConnectionComponent* overlappingConnection) override;
	void StopIsLookedAtForConnection(AQPCharacterPlayer* byCharacter) override;

	UFUNCTION(BlueprintPure)
	TArray<UQPPowerConnectionComponent*> GetPowerConnections() const;
	UFUNCTION(BlueprintPure)
	UQPPowerConnectionComponent* GetPowerConnection(int32 index) const { return mPowerConnections[index]; }
	/** Circuit of the first connection. */
	UFUNCTION(BlueprintPure)
	UQPPowerCircuit* GetPowerCircuit() const;
	UFUNCTION(BlueprintPure)
	EPowerPoleType GetPowerPoleType() const { return mPowerPoleType; }
	UFUNCTION(BlueprintPure)
	float GetPowerTowerWireMaxLength() const { return mPowerTowerWireMaxLength; }
	UFUNCTION(BlueprintPure)
	bool HasPower() const { return mHasPower; }
	/** Called on the server and on clients. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnHasPowerChanged(bool newHasPower) const;

	UFUNCTION(BlueprintCallable)
	void MarkConnectionsDirty();
	/** Shows how many more wires can be attached, until HideConnectionFeedback is called. */
	UFUNCTION(BlueprintCallable)
	void ShowConnectionFeedback(UQPCircuitConnectionComponent* connection);
	UFUNCTION(BlueprintCallable)
	void HideConnectionFeedback();

protected:
	UPROPERTY(BlueprintReadOnly, Transient)
	TObjectPtr<UWidgetComponent> mConnectionsWidgetComponent;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UUserWidget> mConnectionWidgetClass;
	UPROPERTY(VisibleInstanceOnly)
	TArray<TObjectPtr<UQPPowerConnectionComponent>> mPowerConnections;
	UPROPERTY(VisibleAnywhere, BlueprintReadOnly)
	TObjectPtr<UQPColoredInstanceMeshProxy> mMeshComponentProxy;
	UPROPERTY(EditDefaultsOnly)
	EPowerPoleType mPowerPoleType = EPowerPoleType::PPT_POLE;
	/**
	 * Length that Blueprint classes show to players. The actual limit belongs to the wire class (AQPBuildableWire::GetMaxPowerTowerLength).
	 */
	UPROPERTY(EditDefaultsOnly)
	float mPowerTowerWireMaxLength = 100000;

private:
	void OnPowerConnectionChanged(UQPCircuitConnectionComponent* connection);
	void OnConnectionHasPowerChanged(bool hasPower);
	UFUNCTION()
	void OnRep_HasPower() const { OnHasPowerChanged(mHasPower); }

	UPROPERTY(ReplicatedUsing = OnRep_HasPower)
	bool mHasPower = false;
};
