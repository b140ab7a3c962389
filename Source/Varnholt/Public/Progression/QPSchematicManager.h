#pragma once

#include "Framework/QPSubsystem.h"
#include "Templates/SubclassOf.h"
#include "QPSchematicManager.generated.h"

class UQPSchematic;

/** Knows which schematics there are, which are bought, and what they unlock. */
UCLASS()
class VARNHOLT_API AQPSchematicManager : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPSchematicManager* Get(const UWorld* world);

	void PreInitializeComponents() override;
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Every schematic of the content. */
	UFUNCTION(BlueprintCallable)
	void GetAllSchematics(TArray<TSubclassOf<UQPSchematic>>& out_schematics) const { out_schematics = mAllSchematics; }
	UFUNCTION(BlueprintPure)
	bool IsSchematicPurchased(TSubclassOf<UQPSchematic> schematicClass) const;

private:
	void PopulateSchematicsLists();

	UPROPERTY()
	TArray<TSubclassOf<UQPSchematic>> mAllSchematics;
	/** Those of content are the players' from the start. */
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	TArray<TSubclassOf<UQPSchematic>> mPurchasedSchematics;
};
