#pragma once

#include "EnhancedPlayerInput.h"
#include "UObject/Interface.h"
#include "UObject/ScriptInterface.h"
#include "QPPlayerInput.generated.h"

class FQPPlayerInputPreprocessor;
struct FKeyEvent;

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPBlueprintInputPreprocessor : public UInterface
{
	GENERATED_BODY()
};

/** Interface for Blueprints that handle keys before the user interface does. Return true to consume the key. */
class VARNHOLT_API IQPBlueprintInputPreprocessor
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintImplementableEvent)
	bool HandleKeyDownEvent(const FKeyEvent& InKeyEvent);
	UFUNCTION(BlueprintImplementableEvent)
	bool HandleKeyUpEvent(const FKeyEvent& InKeyEvent);
};

/** Default keys of an action in one input context. */
USTRUCT()
struct VARNHOLT_API FQPCachedActionMapping
{
	GENERATED_BODY()

	/** Returns DefaultKeyMapping for an unknown name. */
	const FEnhancedActionKeyMapping& FindMappingForActionName(FName name) const;

	UPROPERTY()
	FEnhancedActionKeyMapping DefaultKeyMapping;
	/** Mappings for keyboard and mouse that players can change. */
	UPROPERTY()
	TMap<FName, FEnhancedActionKeyMapping> MappingsByPlayerMappableName;
};

USTRUCT()
struct FQPCachedActionMappingContextMap
{
	GENERATED_BODY()

	UPROPERTY()
	TMap<TObjectPtr<UInputMappingContext>, FQPCachedActionMapping> Mappings;
};

/**
 * Input of the local player.
 *
 * Receives all keys before the user interface. Otherwise, a key would stay pressed if a window consumes its release. Also finds the keys of
 * actions, including the player's own bindings (QPPlayerInputMappings.cpp).
 */
UCLASS(Config = Input, Transient)
class VARNHOLT_API UQPPlayerInput : public UEnhancedPlayerInput
{
	GENERATED_BODY()
public:
	void PostInitProperties() override;
	void BeginDestroy() override;
	/** Ignores presses of the gamepad's directional pad while a menu is open. Otherwise, they would also control the player's vehicle. */
	bool InputKey(const FInputKeyParams& params) override;
	void ProcessInputStack(const TArray<UInputComponent*>& stack, const float deltaTime, const bool gamePaused) override;
	/** Releases the left and the right mouse button. */
	void FlushMouseKeys();
	void DumpKeyStates();

	UFUNCTION(BlueprintCallable)
	static void AddBlueprintInputPreprocessor(
		APlayerController* playerController, TScriptInterface<IQPBlueprintInputPreprocessor> preprocessor);
	UFUNCTION(BlueprintCallable)
	static void RemoveBlueprintInputPreprocessor(
		APlayerController* playerController, TScriptInterface<IQPBlueprintInputPreprocessor> preprocessor);

	/**
	 * Returns the current key of an action. If the action has several keys, mappingName and context select one of them.
	 *
	 * Returns false, without changing the output, if no input context contains the action.
	 */
	bool GetCurrentMappingForInputAction(const UInputAction* action, FKey& out_key, TArray<FKey>* out_modifierKeys = nullptr,
		FName mappingName = NAME_None, const UInputMappingContext* context = nullptr);
	/** Returns the current keys of a mapping. Returns false if it does not exist, or players cannot change it. */
	bool GetCurrentMappingForAction(FName actionName, FKey& out_key, TArray<FKey>& out_modifierKeys);
	/** Returns the default mapping of an action. With canFallBack, other input contexts than `context` are searched, too. */
	bool FindDefaultKeyMappingForInputAction(const UInputAction* action, FName mappingName, const UInputMappingContext* context,
		bool canFallBack, FEnhancedActionKeyMapping& out_mapping, const UInputMappingContext** out_context = nullptr);
	/** Null for an unknown name. */
	UFUNCTION(BlueprintCallable)
	UInputAction* FindActionByMappableActionName(FName actionName);
	bool FindAllMappedContextsForInputAction(const UInputAction* action, TArray<UInputMappingContext*>& out_contexts);
	/** Finds the mappings that use exactly this combination, grouped by input context. Ignores mappings that players cannot change. */
	void FindKeysMappedTo(const FKey& key, const TArray<FKey>& modifierKeys,
		TMap<UInputMappingContext*, TArray<FEnhancedActionKeyMapping>>& out_mappings);
	/**
	 * Finds other mappings with the same combination. Mappings in the input contexts of `action` are hard conflicts, all others are soft
	 * conflicts.
	 *
	 * If mappingName is set, other mappings of the same action count, too. For example, walking has one mapping for each direction.
	 *
	 * @return True if any mapping uses the combination, even if it is the action's own mapping
	 */
	bool GetOverlappingEnhancedKeyMappings(const UInputAction* action, const FKey& key, const TArray<FKey>& modifierKeys,
		TArray<FEnhancedActionKeyMapping>& out_hardConflicts, TArray<FEnhancedActionKeyMapping>& out_softConflicts,
		FName mappingName = NAME_None);
	bool GetOverlappingEnhancedKeyMappings(FName actionName, const FKey& key, const TArray<FKey>& modifierKeys,
		TArray<FEnhancedActionKeyMapping>& out_hardConflicts, TArray<FEnhancedActionKeyMapping>& out_softConflicts);
	/** Returns the gamepad button that does the same as the mapping actionName, or an invalid key. */
	static FKey FindGamepadKey(const TArray<FEnhancedActionKeyMapping>& mappings, FName actionName);
	/** Like the function above, but searches the mappings of all input contexts. */
	FKey FindGamepadKey(FName actionName);
	/** Returns the mappings that are enabled now. */
	UFUNCTION(BlueprintCallable)
	static void GetActionMappings(APlayerController* playerController, TArray<FEnhancedActionKeyMapping>& out_KeyMappings);
	void Native_GetActionMappings(TArray<FEnhancedActionKeyMapping>& out_keyMappings) const;

protected:
	float SmoothMouse(float mouse, uint8& sampleCount, int32 index) override;
	void TryCacheDefaultKeyMappings();
	void GatherKeyMappingsFromInputContext(UInputMappingContext* context);

private:
	friend class FQPPlayerInputPreprocessor;

	bool HandleKeyDownEvent(const FKeyEvent& event);
	bool HandleKeyUpEvent(const FKeyEvent& event);
	void NoteRelease(const FKey& key);
	void DropReleasesThatArrived();

	/** Default keys of each input action, grouped by input context. */
	UPROPERTY()
	TMap<TObjectPtr<const UInputAction>, FQPCachedActionMappingContextMap> mDefaultKeyMappings;
	UPROPERTY()
	TMap<FName, TObjectPtr<const UInputAction>> mInputActionNameLookupMap;
	/** Actions whose keys are being looked up. Prevents an endless recursion if two actions refer to each other's keys. */
	TArray<const UInputAction*> mAskedActions;

	TSharedPtr<FQPPlayerInputPreprocessor> mInputPreprocessor;
	/** Keys that the player released since the last frame. If a window has consumed the event, ProcessInputStack handles the release. */
	TArray<FKey> mPendingReleasedKeys;
	UPROPERTY()
	TArray<TScriptInterface<IQPBlueprintInputPreprocessor>> mBlueprintPreprocessors;
};
