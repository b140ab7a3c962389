#pragma once

#include "Templates/SubclassOf.h"
#include "Vehicles/QPDriveablePawn.h"
#include "QPPassengerSeat.generated.h"

class AQPVehicle;

/** A passenger seat. The Blueprint of a vehicle spawns and attaches it. */
UCLASS()
class VARNHOLT_API AQPPassengerSeat : public AQPDriveablePawn
{
	GENERATED_BODY()
public:
	void Tick(float deltaSeconds) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	UFUNCTION(BlueprintPure)
	AQPVehicle* GetOuterVehicle() const { return mOuterVehicle; }

protected:
	/** Called each frame for the local player in this seat. */
	UFUNCTION(BlueprintImplementableEvent)
	void UpdateCamera(float deltaSeconds);

	UPROPERTY(SaveGame, Replicated, BlueprintReadWrite)
	TObjectPtr<AQPVehicle> mOuterVehicle;
};

/** Describes a passenger seat in the Blueprint of a vehicle. */
USTRUCT(BlueprintType)
struct FVehicleSeat
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPPassengerSeat> SeatClass = AQPPassengerSeat::StaticClass();
	UPROPERTY(EditDefaultsOnly)
	FName SitSocket;
	UPROPERTY(EditDefaultsOnly)
	bool IsVisible = false;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAnimSequence> SitAnimation;
	UPROPERTY(EditDefaultsOnly)
	float DamageMultiplier = 0.f;

	// Set by the vehicle's Blueprint: the spawned seat and its passenger

	UPROPERTY(Transient, BlueprintReadWrite)
	TObjectPtr<AQPPassengerSeat> mSeatPawn;
	UPROPERTY(Transient, BlueprintReadWrite)
	TObjectPtr<AQPCharacterPlayer> mCharacter;
	UPROPERTY(Transient, BlueprintReadWrite)
	TObjectPtr<AController> mController;
};
