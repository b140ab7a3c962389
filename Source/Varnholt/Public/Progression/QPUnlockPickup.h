#pragma once

#include "Character/QPUseableInterface.h"
#include "Online/QPStaticReplicatedActor.h"
#include "Saving/QPSaveInterface.h"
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
	/** Not decided yet. */
	Unknown,
	Available,
	/** For good. */
	Collected,
};

/** A schematic that lies in the world. Whoever finds it gets it for all; it is spent, too, once the players have it from elsewhere. */
UCLASS()
class VARNHOLT_API AQPUnlockPickup : public AQPStaticReplicatedActor, public IQPUseableInterface, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** What still lies there comes with the map. */
	bool ShouldSave_Implementation() const override { return mPickupState == ESchematicPickupState::Collected; }

	bool IsUseable_Implementation() const override;
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;

	UFUNCTION(BlueprintPure)
	ESchematicPickupState GetPickupState() const { return mPickupState; }
	TSubclassOf<UQPSchematic> GetSchematic() const { return mSchematic; }

protected:
	/** Server. It stays where it is when nobody can have it now. */
	virtual void PickUpByCharacter(AQPCharacterPlayer* byCharacter);
	/** On every machine, whenever the state may have changed. */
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

/** Shows what players can wear once they have it. */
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

	/** In the place of the one that players would wear. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMesh> mPickupMesh;
	/** How large it is shown; 0 for as large as it is. */
	UPROPERTY(EditAnywhere)
	float mPickupMeshSize = 200.f;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UStaticMeshComponent> mStaticMeshComponent;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USphereComponent> mSphereComponent;
};
