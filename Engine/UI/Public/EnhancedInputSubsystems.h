#pragma once

#include "InputMappingContext.h"
#include "Subsystems/LocalPlayerSubsystem.h"
#include "UObject/ScriptDelegates.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "EnhancedInputSubsystems.generated.h"

class UEnhancedInputUserSettings;
class UEnhancedPlayerInput;
struct FAppliedKeyMapping;

/** How a change of contexts takes effect. */
USTRUCT(BlueprintType)
struct FModifyContextOptions
{
	GENERATED_BODY()

	/** A key that is held meanwhile counts only when it is pressed anew. */
	UPROPERTY()
	bool bIgnoreAllPressedKeysUntilRelease = true;
	/** Now, instead of before the next input is processed. */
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
	/** Every held key is released first. */
	RebuildWithFlush
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnControlMappingsRebuilt);

/** Which mapping contexts apply to a local player, and which keys the player has chosen. */
UCLASS()
class ENGINE_API UEnhancedInputLocalPlayerSubsystem : public ULocalPlayerSubsystem
{
	GENERATED_BODY()

public:
	/** Among contexts, a higher priority gets a key first. Adding one again changes its priority. */
	void AddMappingContext(
		const UInputMappingContext* context, int32 priority, const FModifyContextOptions& options = FModifyContextOptions());
	void RemoveMappingContext(
		const UInputMappingContext* context, const FModifyContextOptions& options = FModifyContextOptions());
	void ClearAllMappings();
	bool HasMappingContext(const UInputMappingContext* context) const;
	bool HasMappingContext(const UInputMappingContext* context, int32& outFoundPriority) const;
	void RequestRebuildControlMappings(const FModifyContextOptions& options = FModifyContextOptions(),
		EInputMappingRebuildType type = EInputMappingRebuildType::Rebuild);
	/** Does what was asked for since the last frame. The controller calls it before it processes input. */
	void RebuildIfRequested();

	/** In the order in which they apply. */
	TArray<FKey> QueryKeysMappedToAction(const UInputAction* action) const;
	UEnhancedInputUserSettings* GetUserSettings() const { return UserSettings; }
	UEnhancedPlayerInput* GetPlayerInput() const;

	// The player's own keys, by the names of mappings. The invalid key leaves a mapping without any.

	int32 AddPlayerMappedKeyInSlot(
		FName mappingName, const FKey& key, int32 slot = 0, const FModifyContextOptions& options = FModifyContextOptions());
	void RemoveAllPlayerMappedKeys(const FModifyContextOptions& options = FModifyContextOptions());
	/** Actions that must all be held for that mapping, in place of those that the content names; an empty list for none. */
	void ZRT_AddPlayerMappedChordedActions(FName mappingName, const TArray<TWeakObjectPtr<UInputAction>>& actions);
	void ZRT_RemoveAllPlayerMappedChordedActions();
	/** The actions that stand for control, alt and shift, in no fixed order. They never take their keys from others. */
	void ZRT_SetModifierKeyInputActions(const TArray<TWeakObjectPtr<UInputAction>>& actions);

	void Initialize(FSubsystemCollectionBase& collection) override;

	/** After every rebuild. */
	UPROPERTY(BlueprintAssignable)
	FOnControlMappingsRebuilt ControlMappingsRebuiltDelegate;

private:
	void Rebuild();
	TArray<TObjectPtr<const UInputAction>> FindChords(const FEnhancedActionKeyMapping& mapping) const;
	/** A mapping of a higher context leaves nothing of its key to one of a lower context. */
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
