#pragma once

#include "Vehicles/QPDriveablePawn.h"
#include "Templates/SubclassOf.h"
#include "QPPassengerSeat.generated.h"

class AQPVehicle;

/** A place beside the driver. Content puts it there. */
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
	/** For whoever sits here, in each frame. */
	UFUNCTION(BlueprintImplementableEvent)
	void UpdateCamera(float deltaSeconds);

	UPROPERTY(SaveGame, Replicated, BlueprintReadWrite)
	TObjectPtr<AQPVehicle> mOuterVehicle;
};

/** How content describes a place in its vehicles. */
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

	// For the content that fills it: the seat that it has put there, and who sits on it.

	UPROPERTY(Transient, BlueprintReadWrite)
	TObjectPtr<AQPPassengerSeat> mSeatPawn;
	UPROPERTY(Transient, BlueprintReadWrite)
	TObjectPtr<AQPCharacterPlayer> mCharacter;
	UPROPERTY(Transient, BlueprintReadWrite)
	TObjectPtr<AController> mController;
};
