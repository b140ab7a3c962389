#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPUseableInterface.h"
#include "Online/QPStaticReplicatedActor.h"
#include "Templates/SubclassOf.h"
#include "QPUnlockPickup.generated.h"

class AQPCharacterPlayer;
class UQPSchematic;
class USphereComponent;
class UStaticMesh;
class UStaticMeshComponent;

UENUM(BlueprintType)
enum class ESchematicPickupState : uint8
{
	Unknown,
	Available,
	/** The pickup has been collected, and never becomes available again. */
	Collected,
};

/** A schematic that lies in the world. Picking it up unlocks it for all players. Disappears once they have it. */
UCLASS()
class VARNHOLT_API AQPUnlockPickup : public AQPStaticReplicatedActor, public IQPUseableInterface, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** Saves only pickups that were collected. All others are unchanged since the map was loaded. */
	bool ShouldSave_Implementation() const override { return mPickupState == ESchematicPickupState::Collected; }

	bool IsUseable_Implementation() const override;
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;

	UFUNCTION(BlueprintPure)
	ESchematicPickupState GetPickupState() const { return mPickupState; }
	TSubclassOf<UQPSchematic> GetSchematic() const { return mSchematic; }

protected:
	/** Server only. The pickup stays available if its schematic cannot be unlocked now. */
	virtual void PickUpByCharacter(AQPCharacterPlayer* byCharacter);
	/** Called on the server and all clients, at BeginPlay and when mPickupState has changed. */
	UFUNCTION(BlueprintNativeEvent)
	void UpdateVisuals();
	virtual void UpdateVisuals_Implementation() {}
	UFUNCTION(BlueprintImplementableEvent)
	void PlayPickupEffect(AQPCharacterPlayer* byCharacter);

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<UQPSchematic> mSchematic;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_PickedUp, BlueprintReadOnly)
	ESchematicPickupState mPickupState = ESchematicPickupState::Unknown;

private:
	UFUNCTION(NetMulticast, Unreliable)
	void Multicast_PlayPickupEffect(AQPCharacterPlayer* byCharacter);
	UFUNCTION()
	void SomeSchematicPurchased(TSubclassOf<UQPSchematic> purchasedSchematic);
	UFUNCTION()
	void OnRep_PickedUp() { UpdateVisuals(); }
	void SetCollected();
};

/** A pickup that looks like the player customization that it unlocks. */
UCLASS()
class VARNHOLT_API AQPUnlockPickup_Customization : public AQPUnlockPickup
{
	GENERATED_BODY()
public:
	AQPUnlockPickup_Customization();

protected:
	void UpdateVisuals_Implementation() override;

private:
	void UpdateMesh();
	UStaticMesh* FindMesh() const;

	/** Null to show the mesh that belongs to the customization. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMesh> mPickupMesh;
	/** Scale of the mesh along Z, in percent. 0 keeps the original size. For X and Y, see UpdateMesh. */
	UPROPERTY(EditAnywhere)
	float mPickupMeshSize = 200.f;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UStaticMeshComponent> mStaticMeshComponent;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USphereComponent> mSphereComponent;
};
