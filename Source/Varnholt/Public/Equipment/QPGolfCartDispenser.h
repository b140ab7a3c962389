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

/** Places a small vehicle in front of the player. Each vehicle uses up one dispenser. */
UCLASS()
class VARNHOLT_API AQPGolfCartDispenser : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPGolfCartDispenser();
	void BeginPlay() override;

	/** Sets all materials of all meshes, for example to show whether the vehicle can be placed. Only called by Blueprint classes. */
	UFUNCTION(BlueprintCallable)
	void SetMaterial(UMaterialInterface* material);

protected:
	void HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent) override;

	UFUNCTION(Server, Reliable)
	void Server_SpawnGolfCart(FVector location, FRotator rotation);
	UFUNCTION(Client, Reliable)
	void Client_OnFailedPlacement(EGolfCartPlacementError error);
	/** Tells the player that the vehicle cannot be placed, and why. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnFailedPlacement(EGolfCartPlacementError error);
	UFUNCTION(BlueprintNativeEvent)
	void ConfigureSpawnedGolfCart(AActor* golfCart);
	virtual void ConfigureSpawnedGolfCart_Implementation(AActor* golfCart);

	/** Full size of the box that has to be free of other vehicles, in cm. */
	UPROPERTY(EditDefaultsOnly)
	FVector mCartPlacementClearance = FVector(120, 80, 100);
	UPROPERTY(EditDefaultsOnly)
	float mCartPlacementDistance = 500.f;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AActor> mGolfCartClass;
	// Materials for SetMaterial, copied from the factory settings
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UMaterialInterface> mValidPlacementMaterial;
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UMaterialInterface> mInvalidPlacementMaterial;

private:
	/** Finds the point at which the player looks, up to mCartPlacementDistance away. Returns false if no player holds the dispenser. */
	bool TraceForPlacementLocation(FVector& out_location, FRotator& out_rotation) const;
	bool HasRoom(const FVector& location, const FRotator& rotation) const;
};
