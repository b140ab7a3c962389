#pragma once

#include "Equipment/QPEquipment.h"
#include "QPGolfCartDispenser.generated.h"

UENUM(BlueprintType)
enum class EGolfCartPlacementError : uint8
{
	ERROR_InvalidPlacement = 0,
	/** Another vehicle is in the way. */
	ERROR_Clearance = 1
};

/** Puts a small vehicle down in front of its player. Each costs one item. */
UCLASS()
class VARNHOLT_API AQPGolfCartDispenser : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPGolfCartDispenser();

protected:
	void HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent) override;

	UFUNCTION(Server, Reliable)
	void Server_SpawnGolfCart(FVector location, FRotator rotation);
	UFUNCTION(Client, Reliable)
	void Client_OnFailedPlacement(EGolfCartPlacementError error);
	/** Tells the player. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnFailedPlacement(EGolfCartPlacementError error);
	UFUNCTION(BlueprintNativeEvent)
	void ConfigureSpawnedGolfCart(AActor* golfCart);
	virtual void ConfigureSpawnedGolfCart_Implementation(AActor* golfCart);

	/** No other vehicle may be in a box of this size. */
	UPROPERTY(EditDefaultsOnly)
	FVector mCartPlacementClearance = FVector(120, 80, 100);
	UPROPERTY(EditDefaultsOnly)
	float mCartPlacementDistance = 500.f;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AActor> mGolfCartClass;

private:
	/** Where the player looks, also in the air. */
	bool TraceForPlacementLocation(FVector& out_location, FRotator& out_rotation) const;
	bool HasRoom(const FVector& location, const FRotator& rotation) const;
};
