#pragma once

#include "GameFramework/GameState.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPGameState.generated.h"

class AQPActorRepresentationManager;
class AQPCentralStorageSubsystem;
class AQPEventSubsystem;
class AQPItemRegrowSubsystem;
class AQPRadioactivitySubsystem;
class AQPRecipeManager;
class AQPSchematicManager;
class AQPUnlockSubsystem;

/** What everybody in a world shares. Holds the services that replicate from the server; each is found through its own `Get`. */
UCLASS()
class VARNHOLT_API AQPGameState : public AGameState
{
	GENERATED_BODY()
public:
	/** The state of the world around an object; null without one, or while the world goes down. */
	static const AQPGameState* Find(const UObject* worldContext);
	static const AQPGameState* Find(const UWorld* world);

	/** Server: spawns the services, before any actor begins to play. */
	virtual void Init();

	/** Whether all services that clients need are there. */
	UFUNCTION(BlueprintPure)
	bool AreClientSubsystemsValid() const;

	AQPActorRepresentationManager* GetActorRepresentationManager() const { return mActorRepresentationManager; }
	AQPCentralStorageSubsystem* GetCentralStorageSubsystem() const { return mCentralStorageSubsystem; }
	AQPEventSubsystem* GetEventSubsystem() const { return mEventSubsystem; }
	AQPRecipeManager* GetRecipeManager() const { return mRecipeManager; }
	/** Server only. */
	AQPRadioactivitySubsystem* GetRadioactivitySubsystem() const { return mRadioactivitySubsystem; }
	AQPUnlockSubsystem* GetUnlockSubsystem() const { return mUnlockSubsystem; }
	/** Server only. */
	AQPItemRegrowSubsystem* GetItemRegrowSubsystem() const { return mItemRegrowSubsystem; }
	UFUNCTION(BlueprintPure)
	AQPSchematicManager* GetSchematicManager() const { return mSchematicManager; }

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

protected:
	UFUNCTION()
	void OnRep_RecipeManager();

private:
	template <typename T>
	void SpawnSubsystem(TObjectPtr<T>& out_subsystem, const TSoftClassPtr<T>& type, FName name);

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_RecipeManager)
	TObjectPtr<AQPRecipeManager> mRecipeManager;
	UPROPERTY(Replicated)
	TObjectPtr<AQPEventSubsystem> mEventSubsystem;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPSchematicManager> mSchematicManager;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPCentralStorageSubsystem> mCentralStorageSubsystem;
	UPROPERTY()
	TObjectPtr<AQPRadioactivitySubsystem> mRadioactivitySubsystem;
	UPROPERTY(Replicated)
	TObjectPtr<AQPActorRepresentationManager> mActorRepresentationManager;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPUnlockSubsystem> mUnlockSubsystem;
	UPROPERTY()
	TObjectPtr<AQPItemRegrowSubsystem> mItemRegrowSubsystem;
};
