#pragma once

#include "Containers/Map.h"
#include "InputCoreTypes.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "Layout/Margin.h"
#include "UObject/SoftObjectPtr.h"
#include "QPInputLibrary.generated.h"

class APlayerController;
class UInputAction;
class UInputMappingContext;
class UQPInputMappingContext;
class UTexture2D;
class UUserWidget;
struct FEnhancedActionKeyMapping;
struct FGameplayTag;
struct FInputActionKeyMapping;
struct FQPKeyTextureBinding;

/** Functions for menus and hints: names and icons of keys, and the player's key bindings. */
UCLASS()
class VARNHOLT_API UQPInputLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	// Key bindings, identified by the names of their mappings

	/** Binds a key and saves the binding. Other mappings in the same contexts lose this key. An invalid key removes the binding. */
	UFUNCTION(BlueprintCallable)
	static void RebindEnhancedKeyMapping(
		APlayerController* playerController, FName inActionName, FKey primaryKey, const TArray<FKey>& modifierKeys);
	UFUNCTION(BlueprintCallable)
	static void ResetAllEnhancedKeyBindings(APlayerController* playerController);
	UFUNCTION(BlueprintCallable)
	static bool GetCurrentMappingForAction(
		APlayerController* playerController, FName inActionName, FKey& out_primaryKey, TArray<FKey>& out_modifierKeys);
	/** Finds other mappings with this key. Conflicts are hard if both share an input context, otherwise soft. */
	UFUNCTION(BlueprintCallable)
	static bool GetOverlappingEnhancedKeyMappings(APlayerController* playerController, FName inActionName, FKey primaryKey,
		const TArray<FKey>& modifierKeys, TArray<FEnhancedActionKeyMapping>& out_HardConflicts,
		TArray<FEnhancedActionKeyMapping>& out_SoftConflicts);

	// Names of keys. With a gamepad, these are its buttons, or keyboard keys for actions without a button.

	/** Returns a text like "Left Ctrl + C". */
	UFUNCTION(BlueprintCallable)
	static FText GetInputActionNameAsText(APlayerController* playerController, FName inActionName, bool abbreviateKeyNames);
	/** Replaces each mapping name in braces by the names of its keys. */
	UFUNCTION(BlueprintCallable)
	static FText FormatStringWithInputActionNames(
		APlayerController* playerController, FText textToFormat, bool abbreviateKeyNames);
	UFUNCTION(BlueprintPure)
	static FText GetAbbreviatedKeyName(FKey key);
	/** For actions outside the enhanced input system. Returns an invalid key if the action has none. */
	UFUNCTION(BlueprintCallable)
	static FInputActionKeyMapping GetKeyMappingForAction(APlayerController* playerController, FName inAction, bool getGamepadKey);

	// Input actions and input contexts that the game content defines

	UFUNCTION(BlueprintCallable)
	static TSoftObjectPtr<UInputAction> FindInputActionByMappingName(APlayerController* playerController, FName mappingName);
	UFUNCTION(BlueprintPure)
	static TSoftObjectPtr<UInputAction> FindInputActionByTag(FGameplayTag tag);
	/** Finds the child contexts of all input contexts. The keys of the map are the parents. Loads every context. */
	static void FindAllChildMappingContexts(
		TMultiMap<TSoftObjectPtr<UQPInputMappingContext>, TSoftObjectPtr<UQPInputMappingContext>>& out_children);
	/** Returns the contexts with keys that players can change, in the order of the menu. Loads every context. */
	UFUNCTION(BlueprintCallable)
	static void GetPlayerRebindableMappingContexts(TArray<UQPInputMappingContext*>& out_MappingContexts);
	/** Returns the input action of a modifier key such as Ctrl. Null for all other keys. */
	static const UInputAction* FindChordAction(const UInputMappingContext& chords, const FKey& key);

	// Icons of keys

	UFUNCTION(BlueprintPure)
	static bool GetKeyTextureBinding(FKey key, FQPKeyTextureBinding& out_Binding);
	UFUNCTION(BlueprintPure)
	static UTexture2D* GetTextureFromKey(FKey key);
	UFUNCTION(BlueprintPure)
	static UTexture2D* GetTextureFromTag(FGameplayTag tag);
	UFUNCTION(BlueprintPure)
	static bool GetTexturePaddingFromKey(FKey key, FMargin& out_Padding);
	/** Returns the padding of the icon for the lowest face button of a gamepad. */
	UFUNCTION(BlueprintPure)
	static FMargin GetReferenceKeyTexturePadding();
	UFUNCTION(BlueprintPure)
	static FMargin GetKeyVariantTexturePadding();

	UFUNCTION(BlueprintCallable)
	static void ClearBindingsForWidget(UUserWidget* widget);
};
