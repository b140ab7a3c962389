#pragma once

#include "Components/SceneComponent.h"
#include "Templates/SubclassOf.h"
#include "QPResearchMachine.generated.h"

class AQPCharacterPlayer;
class UCurveFloat;
class UQPResearchRecipe;
class UQPSchematic;
class UStaticMesh;
class UStaticMeshComponent;

/** Shows the item that is being researched, on the building that owns this component. */
UCLASS()
class VARNHOLT_API UQPResearchMachine : public USceneComponent
{
	GENERATED_BODY()
public:
	UQPResearchMachine();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	bool IsResearchBeingConducted() const;
	UFUNCTION(BlueprintCallable)
	void SetResearchRecipe(TSubclassOf<UQPResearchRecipe> researchRecipe);
	UFUNCTION(BlueprintCallable)
	void SetMachineUser(AQPCharacterPlayer* character);
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetMachineUser() const { return mPlayerUsingMachine; }

	UFUNCTION(BlueprintCallable)
	void SetResearchMeshComponent(UStaticMeshComponent* staticMeshComponent);
	UFUNCTION(BlueprintPure)
	UStaticMeshComponent* GetResearchMeshComponent() const { return mResearchingMeshComponent; }
	/** Sets the curve that maps the bounding radius of the item to its scale in percent. */
	UFUNCTION(BlueprintCallable)
	void SetResearchMeshCurveScale(UCurveFloat* curveScale) { mItemScaleCurve = curveScale; }

private:
	UFUNCTION()
	void OnResearchStarted(TSubclassOf<UQPSchematic> schematic);
	UFUNCTION()
	void OnResearchConcluded(TSubclassOf<UQPSchematic> schematic);
	UFUNCTION()
	void OnRep_ResearchMesh();

	UPROPERTY(Replicated)
	TSubclassOf<UQPResearchRecipe> mCurrentResearchRecipe;
	UPROPERTY(Replicated)
	TObjectPtr<AQPCharacterPlayer> mPlayerUsingMachine;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mResearchingMeshComponent;
	UPROPERTY(ReplicatedUsing = OnRep_ResearchMesh)
	TObjectPtr<UStaticMesh> mResearchingMesh;
	UPROPERTY()
	TObjectPtr<UCurveFloat> mItemScaleCurve;
};
