#pragma once

#include "Common/QPSaveInterface.h"
#include "Environment/QPInteractActor.h"
#include "Templates/SubclassOf.h"
#include "QPDecorationActor.generated.h"

class UQPDecorationDescriptor;
class UQPInventoryComponent;

/** A small decoration that a player has placed. Players with room in their inventory can pick it up again. */
UCLASS()
class VARNHOLT_API AQPDecorationActor : public AQPInteractActor, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPDecorationDescriptor> GetDecorationDescriptor() const { return mDecorationDescriptor; }
	/** Server only. Sets the item that the decoration becomes when it is picked up. Has to be called before BeginPlay(). */
	void SetDecorationDescriptor(TSubclassOf<UQPDecorationDescriptor> descriptor) { mDecorationDescriptor = descriptor; }

	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	bool IsUseable_Implementation() const override { return true; }
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;

	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return true; }
	/** Never called, because a save finds referenced objects by itself. */
	void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) override { check(false); }

private:
	bool HasRoom(const AQPCharacterPlayer* player) const;

	UPROPERTY(EditAnywhere, BlueprintReadOnly, Replicated, SaveGame, meta = (AllowPrivateAccess = true))
	TSubclassOf<UQPDecorationDescriptor> mDecorationDescriptor;
};
