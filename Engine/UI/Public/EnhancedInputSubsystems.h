#pragma once

#include "InputMappingContext.h"
#include "Subsystems/LocalPlayerSubsystem.h"
#include "UObject/ScriptDelegates.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "EnhancedInputSubsystems.generated.h"

class UEnhancedInputUserSettings;
class UEnhancedPlayerInput;
struct FAppliedKeyMapping;

/** How a change of the mapping contexts is applied. */
USTRUCT(BlueprintType)
struct FModifyContextOptions
{
	GENERATED_BODY()

	/** True if keys that are held during the change are ignored until they are released. Held movement keys always continue to work. */
	UPROPERTY()
	bool bIgnoreAllPressedKeysUntilRelease = true;
	/** True to apply the change immediately. Otherwise it is applied before the next input is processed. */
	UPROPERTY()
	bool bForceImmediately = false;
	UPROPERTY()
	bool bNotifyUserSettings = false;
};

UENUM(BlueprintType)
enum class EInputMappingRebuildType : uint8
{
	None,
	Rebuild,
	/** Releases all held keys, then rebuilds the mappings. */
	RebuildWithFlush
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnControlMappingsRebuilt);

/** Active mapping contexts of a local player, and the keys that the player has chosen. */
UCLASS()
class ENGINE_API UEnhancedInputLocalPlayerSubsystem : public ULocalPlayerSubsystem
{
	GENERATED_BODY()

public:
	/** Adds a mapping context, or changes its priority. If contexts use the same key, the highest priority gets it. */
	void AddMappingContext(
		const UInputMappingContext* context, int32 priority, const FModifyContextOptions& options = FModifyContextOptions());
	void RemoveMappingContext(
		const UInputMappingContext* context, const FModifyContextOptions& options = FModifyContextOptions());
	void ClearAllMappings();
	bool HasMappingContext(const UInputMappingContext* context) const;
	bool HasMappingContext(const UInputMappingContext* context, int32& outFoundPriority) const;
	void RequestRebuildControlMappings(const FModifyContextOptions& options = FModifyContextOptions(),
		EInputMappingRebuildType type = EInputMappingRebuildType::Rebuild);
	/** Applies the changes that were requested. Called by the controller before it processes input. */
	void RebuildIfRequested();

	/** Returns the keys of an action. The key with the highest priority comes first. */
	TArray<FKey> QueryKeysMappedToAction(const UInputAction* action) const;
	UEnhancedInputUserSettings* GetUserSettings() const { return UserSettings; }
	UEnhancedPlayerInput* GetPlayerInput() const;

	// Keys that the player has chosen. EKeys::Invalid means that the mapping has no key.

	int32 AddPlayerMappedKeyInSlot(
		FName mappingName, const FKey& key, int32 slot = 0, const FModifyContextOptions& options = FModifyContextOptions());
	void RemoveAllPlayerMappedKeys(const FModifyContextOptions& options = FModifyContextOptions());
	/** Replaces the actions that have to be held together with a mapping's key. If empty, the key alone is sufficient. */
	void ZRT_AddPlayerMappedChordedActions(FName mappingName, const TArray<TWeakObjectPtr<UInputAction>>& actions);
	void ZRT_RemoveAllPlayerMappedChordedActions();
	/** Sets the actions for the keys Ctrl, Alt and Shift, in any order. These actions never consume the keys. */
	void ZRT_SetModifierKeyInputActions(const TArray<TWeakObjectPtr<UInputAction>>& actions);

	void Initialize(FSubsystemCollectionBase& collection) override;

	UPROPERTY(BlueprintAssignable)
	FOnControlMappingsRebuilt ControlMappingsRebuiltDelegate;

private:
	void Rebuild();
	TArray<TObjectPtr<const UInputAction>> FindChords(const FEnhancedActionKeyMapping& mapping) const;
	/** Returns true if the mapping `above` prevents the mapping `below` from using its key. */
	bool TakesKey(const FAppliedKeyMapping& above, const FAppliedKeyMapping& below) const;

	UPROPERTY()
	TMap<TObjectPtr<const UInputMappingContext>, int32> AppliedContexts;
	UPROPERTY()
	TObjectPtr<UEnhancedInputUserSettings> UserSettings;
	TMap<FName, FKey> PlayerMappedKeys;
	TMap<FName, TArray<TWeakObjectPtr<UInputAction>>> PlayerMappedChords;
	TArray<TWeakObjectPtr<UInputAction>> ModifierKeyActions;
	EInputMappingRebuildType PendingRebuild = EInputMappingRebuildType::None;
	bool bIgnorePressedKeys = false;
};
