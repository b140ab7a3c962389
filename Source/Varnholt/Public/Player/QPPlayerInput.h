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

/** Content that hears keys before the interface does. Whoever answers true has taken the key. */
class VARNHOLT_API IQPBlueprintInputPreprocessor
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintImplementableEvent)
	bool HandleKeyDownEvent(const FKeyEvent& InKeyEvent);
	UFUNCTION(BlueprintImplementableEvent)
	bool HandleKeyUpEvent(const FKeyEvent& InKeyEvent);
};

/** The keys of an action in one mapping context, as the game comes. */
USTRUCT()
struct VARNHOLT_API FQPCachedActionMapping
{
	GENERATED_BODY()

	/** The default one for a name that is not here. */
	const FEnhancedActionKeyMapping& FindMappingForActionName(FName name) const;

	UPROPERTY()
	FEnhancedActionKeyMapping DefaultKeyMapping;
	/** Those of keyboard and mouse that players may change. */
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
 * The keys of the player at this machine.
 *
 * It sees them before the interface does, so that none sticks when a window takes only its release. And it knows which keys stand for
 * what, in all contexts of the content, with the player's own choice (QPPlayerInputMappings.cpp).
 */
UCLASS(Config = Input, Transient)
class VARNHOLT_API UQPPlayerInput : public UEnhancedPlayerInput
{
	GENERATED_BODY()
public:
	void PostInitProperties() override;
	void BeginDestroy() override;
	/** Windows keep a gamepad's cross: whoever sits in a vehicle has another use for it. */
	bool InputKey(const FInputKeyParams& params) override;
	void ProcessInputStack(const TArray<UInputComponent*>& stack, const float deltaTime, const bool gamePaused) override;
	/** Lets go of the left and the right mouse button. */
	void FlushMouseKeys();
	/** Into the log. */
	void DumpKeyStates();

	UFUNCTION(BlueprintCallable)
	static void AddBlueprintInputPreprocessor(
		APlayerController* playerController, TScriptInterface<IQPBlueprintInputPreprocessor> preprocessor);
	UFUNCTION(BlueprintCallable)
	static void RemoveBlueprintInputPreprocessor(
		APlayerController* playerController, TScriptInterface<IQPBlueprintInputPreprocessor> preprocessor);

	// Which keys stand for what.

	/**
	 * The key for an action now. With a name, the one of its keys that players know by it; with a context, the one there.
	 *
	 * False, and nothing changes, when no key ever stood for it.
	 */
	bool GetCurrentMappingForInputAction(const UInputAction* action, FKey& out_key, TArray<FKey>* out_modifierKeys = nullptr,
		FName mappingName = NAME_None, const UInputMappingContext* context = nullptr);
	/** The same for a name by which players may change a key. */
	bool GetCurrentMappingForAction(FName actionName, FKey& out_key, TArray<FKey>& out_modifierKeys);
	/** As the game comes. Falling back, it looks in other contexts too. */
	bool FindDefaultKeyMappingForInputAction(const UInputAction* action, FName mappingName, const UInputMappingContext* context,
		bool canFallBack, FEnhancedActionKeyMapping& out_mapping, const UInputMappingContext** out_context = nullptr);
	/** Null for a name that nothing has. */
	UFUNCTION(BlueprintCallable)
	UInputAction* FindActionByMappableActionName(FName actionName);
	bool FindAllMappedContextsForInputAction(const UInputAction* action, TArray<UInputMappingContext*>& out_contexts);
	/** What players have on that very combination, by context. */
	void FindKeysMappedTo(const FKey& key, const TArray<FKey>& modifierKeys,
		TMap<UInputMappingContext*, TArray<FEnhancedActionKeyMapping>>& out_mappings);
	/**
	 * Who else has that combination: in the contexts of the action itself, and in others. True when anybody has it, the action included.
	 * With a name, so do the action's other mappings: walking has one for each direction.
	 */
	bool GetOverlappingEnhancedKeyMappings(const UInputAction* action, const FKey& key, const TArray<FKey>& modifierKeys,
		TArray<FEnhancedActionKeyMapping>& out_hardConflicts, TArray<FEnhancedActionKeyMapping>& out_softConflicts,
		FName mappingName = NAME_None);
	bool GetOverlappingEnhancedKeyMappings(FName actionName, const FKey& key, const TArray<FKey>& modifierKeys,
		TArray<FEnhancedActionKeyMapping>& out_hardConflicts, TArray<FEnhancedActionKeyMapping>& out_softConflicts);
	/**
	 * The button that does what the key of that name does, among these. Both ways to steer share an action: then it is the one for the
	 * same way. None when there is no such button or key.
	 */
	static FKey FindGamepadKey(const TArray<FEnhancedActionKeyMapping>& mappings, FName actionName);
	/** The same among all contexts. */
	FKey FindGamepadKey(FName actionName);
	/** What applies now. */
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

	/** By action and context, in the order in which the content was read. */
	UPROPERTY()
	TMap<TObjectPtr<const UInputAction>, FQPCachedActionMappingContextMap> mDefaultKeyMappings;
	UPROPERTY()
	TMap<FName, TObjectPtr<const UInputAction>> mInputActionNameLookupMap;
	/** Whose keys are being looked up: combinations may stand for each other in a circle. */
	TArray<const UInputAction*> mAskedActions;

	TSharedPtr<FQPPlayerInputPreprocessor> mInputPreprocessor;
	/** Let go, and the game may not know. */
	TArray<FKey> mPendingReleasedKeys;
	UPROPERTY()
	TArray<TScriptInterface<IQPBlueprintInputPreprocessor>> mBlueprintPreprocessors;
};
