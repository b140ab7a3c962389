#pragma once

#include "Items/QPEquipmentDescriptor.h"
#include "QPConsumableDescriptor.generated.h"

class AQPCharacterPlayer;
class UAkAudioEvent;
class USkeletalMesh;

/** An item that players eat, drink or otherwise use up. */
UCLASS()
class VARNHOLT_API UQPConsumableDescriptor : public UQPEquipmentDescriptor
{
	GENERATED_BODY()
public:
	/** Applies the effect of the item to the player. */
	UFUNCTION(BlueprintImplementableEvent)
	void ConsumedBy(AQPCharacterPlayer* player);

	// Meshes of the item in the player's hand: in first person, and as other players see it

	UFUNCTION(BlueprintPure)
	static USkeletalMesh* GetFPOverrideMesh(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static UStaticMesh* GetTPOverrideMesh(TSubclassOf<UQPItemDescriptor> inClass);

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mConsumeEvent;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mCustomHandsMeshScale = 1;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FRotator mCustomRotation = FRotator::ZeroRotator;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FVector mCustomLocation = FVector::ZeroVector;

protected:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<USkeletalMesh> mFPOverrideMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mTPOverrideMesh;
};
