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

/** The player's keys for menus and hints: what they are called, how they look, and how players change them. */
UCLASS()
class VARNHOLT_API UQPInputLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	// Players change their keys, by the names of mappings.

	/** Whoever had the key in the same contexts loses it. The invalid key leaves the mapping without any. It is remembered. */
	UFUNCTION(BlueprintCallable)
	static void RebindEnhancedKeyMapping(
		APlayerController* playerController, FName inActionName, FKey primaryKey, const TArray<FKey>& modifierKeys);
	/** As the game comes. */
	UFUNCTION(BlueprintCallable)
	static void ResetAllEnhancedKeyBindings(APlayerController* playerController);
	UFUNCTION(BlueprintCallable)
	static bool GetCurrentMappingForAction(
		APlayerController* playerController, FName inActionName, FKey& out_primaryKey, TArray<FKey>& out_modifierKeys);
	/** Who would have the same key: in the same contexts, and in others. */
	UFUNCTION(BlueprintCallable)
	static bool GetOverlappingEnhancedKeyMappings(APlayerController* playerController, FName inActionName, FKey primaryKey,
		const TArray<FKey>& modifierKeys, TArray<FEnhancedActionKeyMapping>& out_HardConflicts,
		TArray<FEnhancedActionKeyMapping>& out_SoftConflicts);

	// What keys are called. Whoever has a gamepad in hand reads of its buttons, and of keys only where it has none.

	/** "Left Ctrl + C" */
	UFUNCTION(BlueprintCallable)
	static FText GetInputActionNameAsText(APlayerController* playerController, FName inActionName, bool abbreviateKeyNames);
	/** Puts the keys into a text in place of the names in braces. */
	UFUNCTION(BlueprintCallable)
	static FText FormatStringWithInputActionNames(
		APlayerController* playerController, FText textToFormat, bool abbreviateKeyNames);
	UFUNCTION(BlueprintPure)
	static FText GetAbbreviatedKeyName(FKey key);
	/** The plain mapping of that name, of a gamepad or not. One without a key when there is none. */
	UFUNCTION(BlueprintCallable)
	static FInputActionKeyMapping GetKeyMappingForAction(APlayerController* playerController, FName inAction, bool getGamepadKey);

	// Actions and contexts of the content.

	UFUNCTION(BlueprintCallable)
	static TSoftObjectPtr<UInputAction> FindInputActionByMappingName(APlayerController* playerController, FName mappingName);
	UFUNCTION(BlueprintPure)
	static TSoftObjectPtr<UInputAction> FindInputActionByTag(FGameplayTag tag);
	/** By parent. Loads every context. */
	static void FindAllChildMappingContexts(
		TMultiMap<TSoftObjectPtr<UQPInputMappingContext>, TSoftObjectPtr<UQPInputMappingContext>>& out_children);
	/** Those with keys that players may change, in the order of the menu. Loads every context. */
	UFUNCTION(BlueprintCallable)
	static void GetPlayerRebindableMappingContexts(TArray<UQPInputMappingContext*>& out_MappingContexts);
	/** What stands for a key that makes others a combination. Null for a key that does not. */
	static const UInputAction* FindChordAction(const UInputMappingContext& chords, const FKey& key);

	// How keys look.

	UFUNCTION(BlueprintPure)
	static bool GetKeyTextureBinding(FKey key, FQPKeyTextureBinding& out_Binding);
	UFUNCTION(BlueprintPure)
	static UTexture2D* GetTextureFromKey(FKey key);
	UFUNCTION(BlueprintPure)
	static UTexture2D* GetTextureFromTag(FGameplayTag tag);
	UFUNCTION(BlueprintPure)
	static bool GetTexturePaddingFromKey(FKey key, FMargin& out_Padding);
	/** That of the gamepad's lowest button, by which the others are measured. */
	UFUNCTION(BlueprintPure)
	static FMargin GetReferenceKeyTexturePadding();
	UFUNCTION(BlueprintPure)
	static FMargin GetKeyVariantTexturePadding();

	/** The widget hears no more of what its player does. */
	UFUNCTION(BlueprintCallable)
	static void ClearBindingsForWidget(UUserWidget* widget);
};
