#pragma once

#include "Input/Events.h"
#include "Interface/QPFocusableWidget.h"
#include "Interface/QPOutlineColor.h"
#include "Interface/QPPopupData.h"
#include "Items/QPDynamicStruct.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "Math/Rotator.h"
#include "Math/Vector.h"
#include "Templates/SubclassOf.h"
#include "QPBlueprintFunctionLibrary.generated.h"

class AActor;
class APawn;
class APlayerController;
class AVolume;
class AQPBuildable;
class AQPCharacterPlayer;
class AQPHUD;
class AQPPlayerController;
class AQPPlayerState;
class UActorComponent;
class UDirectionalLightComponent;
class UFXSystemAsset;
class UFXSystemComponent;
class ULocalPlayer;
class UMeshComponent;
class UPanelWidget;
class UPrimitiveComponent;
class UQPBuildDescriptor;
class UQPCategory;
class UQPCustomizationRecipe;
class UQPFactoryCustomizationCollection;
class UQPFactoryCustomizationDescriptor;
class UQPFactoryCustomizationDescriptor_Material;
class UQPFactoryCustomizationDescriptor_PaintFinish;
class UQPFactoryCustomizationDescriptor_Swatch;
class UQPGameInstance;
class UQPGameUI;
class UQPItemCategory;
class UQPItemDescriptor;
class UQPPopupWidgetContent;
class UQPQuickSwitchGroup;
class UQPRecipe;
class UQPSchematicCategory;
class UQPSignificanceManager;
class UQPUseState;
class USceneComponent;
class UScrollBox;
class UStaticMeshComponent;
class UTexture2D;
class UUserWidget;
class UWidget;
enum class ESchematicType : uint8;
struct FFactoryCustomizationColorSlot;
struct FFactoryCustomizationData;
struct FFactorySkinComponentGroup;
struct FFrameTime;
struct FGeometry;
struct FMapMarker;
struct FLatentActionInfo;
struct FOverlapResult;
struct FSaveHeader;
struct FSessionSaveStruct;
struct FSlateFontInfo;
struct FTopLevelAssetPath;
struct FUseState;

DECLARE_DYNAMIC_DELEGATE_RetVal(bool, FQPWaitPredicate);

/** Where a component of an actor class hangs. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPComponentParentAttachmentInfo
{
	GENERATED_BODY()

	/** Null for the root. */
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<USceneComponent> ParentComponent;
	UPROPERTY(BlueprintReadOnly)
	FName AttachToSocketName;
};

/**
 * Questions about the world that scripts and code ask everywhere. Game thread.
 *
 * Without a world, or for null, the answer is null, empty or false.
 */
UCLASS()
class VARNHOLT_API UQPBlueprintFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	// Actors.

	/** Those whose collision reaches into the sphere, each once. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "WorldContextObject"))
	static void GetActorsInRadius(UObject* WorldContextObject, FVector inLocation, float inRadius,
		TSubclassOf<AActor> inActorClass, TArray<AActor*>& result);
	/** Squared, to where players look from; 2^86 without players. */
	UFUNCTION(BlueprintPure)
	static float FindClosestPlayerSq(AActor* source);
	/** The actor that an object belongs to. */
	UFUNCTION(BlueprintPure)
	static AActor* GetOuterActor(const UObject* obj);
	/** Only when it is done with it. */
	UFUNCTION(BlueprintPure)
	static bool HasActorBegunPlay(AActor* InActor);
	UFUNCTION(BlueprintPure)
	static bool IsInAlwaysLoadedLevel(AActor* actor);

	// Components that actors of a class will have, read without spawning one. Results are added to what is there.

	UFUNCTION(BlueprintCallable)
	static void GetAllComponentsInClass(TSubclassOf<AActor> actorClass, TSubclassOf<UActorComponent> componentClass,
		TArray<UActorComponent*>& out_components, TMap<USceneComponent*, FQPComponentParentAttachmentInfo>& out_parents);
	UFUNCTION(BlueprintCallable)
	static void GetAllMeshComponentsInClass(TSubclassOf<AActor> inClass, TArray<UMeshComponent*>& out_components);

	/** The class without what content adds to it. */
	static UClass* FindNativeClass(UClass* type);

	// Players.

	/** On a client there is only its own. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContextObject"))
	static TArray<AQPPlayerController*> GetAllPlayerControllersInSession(UObject* worldContextObject);
	static AQPPlayerController* GetLocalPlayerController(const UObject* worldContextObject);
	/** A host ends the game for everybody, others leave it. */
	static void SendLocalPlayerToMainMenu(UWorld* world);
	UFUNCTION(BlueprintCallable)
	static void TravelToMainMenu(APlayerController* playerController);
	/** Null where another one runs. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static UQPGameInstance* GetQPGameInstance(UObject* worldContext);
	/** By a person at this machine. */
	UFUNCTION(BlueprintPure)
	static bool IsLocallyHumanControlled(APawn* pawn);

	// Places.

	/** Whether enough buildings stand around a place. A distance of 0 takes the one that the buildings' settings name. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static bool IsLocationNearABase(UObject* worldContext, FVector inLocation, float closeDistance);
	/** The same with buildings that were found already. */
	static bool IsLocationNearABaseFromResult(
		UObject* worldContext, FVector inLocation, float closeDistance, const TArray<FOverlapResult>& results);
	/** A short map name becomes the path of its world. */
	static bool TryConvertShortMapNameToTopLevelAssetPath(const FString& shortMapName, FTopLevelAssetPath& out_path);

	// Saves, for lists that hold objects.

	UFUNCTION(BlueprintPure)
	static UObject* Conv_SaveHeaderToObject(const FSaveHeader& saveHeader);
	UFUNCTION(BlueprintPure)
	static UObject* Conv_SessionSaveStructToObject(const FSessionSaveStruct& sessionSaveStruct);

	// What players see.

	/** Whether an impact is worth showing to anybody at this machine. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static bool ImpactEffectIsRelevant(UObject* worldContext, APawn* instigator, FVector spawnLocation, float visibleCullDistance,
		float alwaysSuccessDistance, bool skipLOSCheck);
	/** The same for what need not be seen. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static bool ImpactEffectIsWithinDistance(
		UObject* worldContext, APawn* instigator, FVector spawnLocation, float visibleCullDistance);
	/** Of either kind; the component destroys itself at its end. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "WorldContext"))
	static UFXSystemComponent* SpawnParticleSystemAtLocationFromFXSystem(
		UObject* WorldContext, UFXSystemAsset* Asset, FVector Location, FRotator Rotation, FVector Scale);
	UFUNCTION(BlueprintCallable)
	static void ED_SetMinDrawDistance(UStaticMeshComponent* Comp, float Distance);
	/** How far its shadows are traced. */
	UFUNCTION(BlueprintCallable)
	static void SetTraceDistance(UDirectionalLightComponent* DirectionalLight, float Value);
	/** For screens that tell keys: what these do has changed, although the focus has not. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "WorldContextObject"))
	static void NotifyKeyHintsChanged(UObject* WorldContextObject);
	/** Hides outlines that lie behind it. */
	UFUNCTION(BlueprintCallable)
	static void OccludeOutlineByActor(AActor* actor, bool occlude);
	UFUNCTION(BlueprintCallable)
	static void OccludeOutlineByComponent(UPrimitiveComponent* comp, bool occlude);

	/** The tag of components on which nobody is hurt by a fall. */
	UFUNCTION(BlueprintPure)
	static FName GetComponentFlagSoftLanding() { return TEXT("SoftLanding"); }
	/** There is no such camera in a game. */
	UFUNCTION(BlueprintPure)
	static FVector GetEditorCameraLocation() { return FVector::ZeroVector; }

	// Popups, on the HUD of the player (QPWidgetFunctions.cpp). Nothing happens where there is no interface.

	UFUNCTION(BlueprintCallable)
	static void AddPopup(APlayerController* controller, FText Title, FText Body, const FPopupConfirmClicked& ConfirmClickDelegate,
		EPopupId PopupID, TSubclassOf<UUserWidget> popupClass, UObject* popupInstigator);
	/** Who has the focus now gets it back, if asked. */
	UFUNCTION(BlueprintCallable)
	static void AddPopupWithCloseDelegate(APlayerController* controller, FText Title, FText Body,
		const FPopupClosed& CloseDelegate, EPopupId PopupID, TSubclassOf<UUserWidget> popupClass, UObject* popupInstigator,
		bool restoreFocusOnClose);
	UFUNCTION(BlueprintCallable)
	static void AddPopupWithContent(APlayerController* controller, FText Title, FText Body, const FPopupClosed& CloseDelegate,
		UQPPopupWidgetContent* Content, EPopupId PopupID, UObject* popupInstigator, bool restoreFocusOnClose);
	/** Takes back those that wait. */
	UFUNCTION(BlueprintCallable)
	static void ClearPopupQueueOfClass(APlayerController* controller, TSubclassOf<UUserWidget> widgetClass);
	/** Also the one that is open. */
	UFUNCTION(BlueprintCallable)
	static void ClearPopupQueueOfContentClass(APlayerController* controller, TSubclassOf<UQPPopupWidgetContent> contentClass);
	UFUNCTION(BlueprintCallable)
	static void ClosePopup(APlayerController* controller);

	// Widgets inside others, parents first. Results are added to what is there.

	UFUNCTION(BlueprintCallable)
	static void GetAllChildWidgetsOfClass(UWidget* rootWidget, TSubclassOf<UWidget> widgetClass, TArray<UWidget*>& foundWidgets);
	/** Of any of them, each once. */
	UFUNCTION(BlueprintCallable)
	static void GetAllChildWidgetsOfAnyClass(
		UWidget* rootWidget, const TArray<TSubclassOf<UWidget>>& widgetClasses, TArray<UWidget*>& foundWidgets);
	/** Also those inside widgets that are hidden, unless what is around them counts. */
	UFUNCTION(BlueprintCallable)
	static void GetVisibleChildWidgetsOfClass(
		UWidget* rootWidget, TSubclassOf<UWidget> widgetClass, bool bUseIsReallyVisible, TArray<UWidget*>& foundWidgets);
	UFUNCTION(BlueprintCallable)
	static UWidget* GetFirstChildWidgetOfClass(UWidget* rootWidget, TSubclassOf<UWidget> widgetClass);
	/** Also the user widgets around it. */
	UFUNCTION(BlueprintCallable)
	static UWidget* GetFirstParentWidgetOfClass(UWidget* childWidget, TSubclassOf<UWidget> widgetClass);
	/** Everywhere in the user widget that the context is in, level by level. Other user widgets are not entered. */
	UFUNCTION(BlueprintCallable)
	static void GetAllWidgetsOfClassInHierarchy(
		UWidget* hierarchyContext, TSubclassOf<UWidget> widgetClass, TArray<UWidget*>& foundWidgets);
	/** It is on the screen, and nothing around it hides it. */
	UFUNCTION(BlueprintPure)
	static bool IsReallyVisible(const UWidget* Widget);
	UFUNCTION(BlueprintPure)
	static bool HasAnyVisibleChildren(UPanelWidget* panel);
	/** In the same panel; null at its end. */
	UFUNCTION(BlueprintPure)
	static UWidget* GetNextChild(UWidget* widget);
	UFUNCTION(BlueprintPure)
	static UWidget* GetPreviousChild(UWidget* widget);
	/** It goes to the HUD's pool, if it is a user widget. */
	UFUNCTION(BlueprintCallable)
	static void RemoveAndReleaseChildFromPanel(AQPHUD* hud, UPanelWidget* panelWidget, int32 index);
	UFUNCTION(BlueprintCallable)
	static void RemoveAndReleaseAllChildsFromPanel(AQPHUD* hud, UPanelWidget* panelWidget);

	// The focus: the user widget around it, or the nearest one of a kind.

	UFUNCTION(BlueprintPure)
	static UUserWidget* GetFocusedUserWidget();
	UFUNCTION(BlueprintPure)
	static UUserWidget* GetFirstFocusedUserWidgetOfClass(TSubclassOf<UUserWidget> widgetClass);
	UFUNCTION(BlueprintPure)
	static UUserWidget* GetFirstFocusedUserWidgetOfAnyClass(const TArray<TSubclassOf<UUserWidget>>& widgetClasses);
	UFUNCTION(BlueprintPure)
	static UUserWidget* GetFirstFocusedUserWidgetOfInterface(TSubclassOf<UInterface> widgetInterface);
	UFUNCTION(BlueprintPure)
	static FGeometry GetFocusedWidgetGeometry();
	/** The widget itself or the first one inside it that takes the focus, unless it knows better (IQPFocusableWidget). */
	UFUNCTION(BlueprintPure)
	static UWidget* FindWidgetToFocus(UWidget* Widget, EQPFocusReason FocusReason);

	// Which widget is next to another one, for gamepads. Distances are told for each axis.

	UFUNCTION(BlueprintPure)
	static FVector2D GetShortestDistance(const FGeometry& fromGeometry, const FGeometry& toGeometry);
	UFUNCTION(BlueprintPure)
	static FVector2D GetLongestDistance(const FGeometry& fromGeometry, const FGeometry& toGeometry);
	UFUNCTION(BlueprintPure)
	static UWidget* FindClosestWidget(
		const FGeometry& geometry, const TArray<UWidget*>& widgets, bool bOnlyVisible, bool bOnlyFocusable);
	/** Among the visible ones in a panel. */
	UFUNCTION(BlueprintPure)
	static UWidget* FindClosestChild(const FGeometry& geometry, UPanelWidget* parentWidget);
	/** The nearest column, and there the one at its farther end. */
	UFUNCTION(BlueprintPure)
	static UWidget* FindOppositeWidgetY(
		const FGeometry& geometry, const TArray<UWidget*>& widgets, bool bOnlyVisible, bool bOnlyFocusable);
	UFUNCTION(BlueprintPure)
	static bool IsWidgetUnderCursor(ULocalPlayer* localPlayer, UWidget* widget);

	// Texts and keys.

	/** As much of the text as fits, with the suffix where it was cut. */
	UFUNCTION(BlueprintPure)
	static FText CutTextByPixelOffset(
		const FText& text, const FSlateFontInfo& inFontInfo, int32 horizontalOffset, const FString& suffix);
	UFUNCTION(BlueprintCallable)
	static void CopyTextToClipboard(FText textToCopy);
	UFUNCTION(BlueprintCallable)
	static FText CopyTextFromClipboard();
	/** Held at this machine, whoever has taken the press. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "WorldContextObject"))
	static bool GetKeyState(const UObject* WorldContextObject, FKey Key);
	UFUNCTION(BlueprintCallable)
	static void SimulateKeyDownEvent(FKeyEvent keyEvent);
	UFUNCTION(BlueprintCallable)
	static void SimulateKeyUpEvent(FKeyEvent keyEvent);
	/** As soon as what was added lies where it belongs. */
	UFUNCTION(BlueprintCallable)
	static void ScrollToEndAfterTwoTicks(UScrollBox* scrollBox);

	// Significance (QPSignificanceFunctions.cpp). Objects have IQPSignificanceInterface; others are left alone.

	/** Null for a world without one. */
	static UQPSignificanceManager* GetSignificanceManager(const UWorld* world);
	/** Tells an object that never moves when players come near and leave. */
	UFUNCTION(BlueprintCallable)
	static void AddStaticSignificance(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveStaticSignificance(UObject* worldContext, UObject* object);

	// For one that moves, by its kind. Where nobody ranks objects, it is significant at once and stays so.

	UFUNCTION(BlueprintCallable)
	static void AddAudioVolumeToSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void AddGenericTickObjectToSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void AddConveyorBeltToSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void AddFactoryObjectToSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void AddAmbientSoundSplineToSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void AddTrainToSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void AddPipelineToSignificanceManager(UObject* worldContext, UObject* object);
	/** The distance is for objects without a range of their own. */
	UFUNCTION(BlueprintCallable)
	static void AddGainSignificanceObjectToSignificanceManager(UObject* worldContext, UObject* object, float desiredDistance);

	// All of these do the same. No loss is told.

	UFUNCTION(BlueprintCallable)
	static void RemoveFromSignificanceManagerGeneric(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveAudioVolumeFromSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveGenericTickObjectFromSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveConveyorBeltFromSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveFactoryObjectFromSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveAmbientSoundSplineFromSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveTrainFromSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveGainSignificanceObjectFromSignificanceManager(UObject* worldContext, UObject* object);

	/** Tells an object when it is near any player of the session, as the server sees it. */
	UFUNCTION(BlueprintCallable)
	static void AddToServerSideSignificanceOctTree(UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveFromServerSideSignificanceOctTree(UObject* object);

	// Customization (QPCustomizationFunctions.cpp).

	/** Hands colours, pattern, material and finish to all meshes and instances of the actor, or to its one mesh. */
	UFUNCTION(BlueprintCallable)
	static void ApplyCustomizationPrimitiveData(
		AActor* actor, const FFactoryCustomizationData& customizationData, int32 colorSlot, UMeshComponent* mesh = nullptr);
	/** The colours of what nobody has painted yet. */
	UFUNCTION(BlueprintCallable)
	static void ApplyDefaultColorPrimitiveData(AActor* actor);
	/** Meshes go by their names. */
	UFUNCTION(BlueprintCallable)
	static void ApplySkinDataToMeshArray(const TArray<UMeshComponent*>& meshes, const FFactorySkinComponentGroup& skinData);

	/** Colours of the world's slots, or the player's own. Other numbers leave the answer as it is. */
	UFUNCTION(BlueprintCallable)
	static void GetSlotDataForSwatchDesc(
		TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch, AActor* actor, FFactoryCustomizationColorSlot& out_slot);
	UFUNCTION(BlueprintPure)
	static FFactoryCustomizationColorSlot MakeCustomizationColorSlot(
		FLinearColor primary, FLinearColor secondary, TSubclassOf<UQPFactoryCustomizationDescriptor_PaintFinish> paintFinish);
	UFUNCTION(BlueprintPure)
	static void BreakCustomizationColorSlot(const FFactoryCustomizationColorSlot& slot, FLinearColor& out_primary,
		FLinearColor& out_secondary, TSubclassOf<UQPFactoryCustomizationDescriptor_PaintFinish>& out_paintFinish);
	UFUNCTION(BlueprintCallable)
	static void SetCusomizationColorSlot(UPARAM(ref) FFactoryCustomizationColorSlot& slot, FLinearColor primary,
		FLinearColor secondary, TSubclassOf<UQPFactoryCustomizationDescriptor_PaintFinish> paintFinish);
	/** Takes the numbers as they are, while the way back gives those of the screen: a colour does not come back the same. */
	UFUNCTION(BlueprintPure)
	static FLinearColor HexToLinearColor(const FString& hex);
	UFUNCTION(BlueprintPure)
	static FString LinearColorToHex(FLinearColor color);

	// What there is to paint with. For a class of another kind the answer is -1, null or false, and out-values stay as they are.

	UFUNCTION(BlueprintPure)
	static int32 GetIDForCustomizationDesc(TSubclassOf<UQPFactoryCustomizationDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static UTexture2D* GetIconForCustomizationDesc(TSubclassOf<UQPFactoryCustomizationDescriptor> inClass);
	UFUNCTION(BlueprintCallable)
	static void GetDescriptionForCustomizationDesc(
		TSubclassOf<UQPFactoryCustomizationDescriptor> inClass, FText& out_description);
	UFUNCTION(BlueprintCallable)
	static void GetValidBuildablsForCustomization(
		TSubclassOf<UQPFactoryCustomizationDescriptor> inClass, TArray<TSubclassOf<AQPBuildable>>& out_buildables);
	/** Those of the kind that the players have unlocked. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetAllAvailableCustomizations(UObject* worldContext,
		TArray<TSubclassOf<UQPFactoryCustomizationDescriptor>>& out_customizations,
		TSubclassOf<UQPFactoryCustomizationDescriptor> customizationClass);
	UFUNCTION(BlueprintCallable)
	static void GetCustomizationsFromCollectionClass(TSubclassOf<UQPFactoryCustomizationCollection> collection,
		TArray<TSubclassOf<UQPFactoryCustomizationDescriptor>>& out_customizations);
	/** By menu priority. Other entries are fatal. */
	UFUNCTION(BlueprintCallable)
	static void SortCustomizationRecipes(UPARAM(ref) TArray<TSubclassOf<UQPCustomizationRecipe>>& recipes);

	// Materials: the same building in another stuff.

	UFUNCTION(BlueprintCallable)
	static void GetMaterialCustomizationBuildableMap(TSubclassOf<UQPFactoryCustomizationDescriptor> inClass,
		TMap<TSubclassOf<AQPBuildable>, TSubclassOf<UQPRecipe>>& out_buildableMap);
	/** Among those that the players have unlocked. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static TSubclassOf<UQPFactoryCustomizationDescriptor_Material> GetMaterialDescriptorForBuildableClass(
		UObject* worldContext, TSubclassOf<AQPBuildable> buildableClass);
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static TSubclassOf<UQPFactoryCustomizationDescriptor_Material> GetMaterialDescriptorForBuildingDescriptor(
		UObject* worldContext, TSubclassOf<UQPBuildDescriptor> buildDescriptor);
	UFUNCTION(BlueprintPure)
	static bool GetIsCategoryDefaultForMaterialDesc(TSubclassOf<UQPFactoryCustomizationDescriptor_Material> inClass);

	// The player's choice of materials.

	UFUNCTION(BlueprintCallable)
	static TSubclassOf<UQPFactoryCustomizationDescriptor_Material> GetDefaultMatDescForBuildableCategory(
		APlayerController* playerController, TSubclassOf<UQPCategory> category, TSubclassOf<UQPCategory> subCategory);
	UFUNCTION(BlueprintCallable)
	static void SetDefaultMatDescForBuildableCategory(APlayerController* playerController, TSubclassOf<UQPCategory> category,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc);
	UFUNCTION(BlueprintCallable)
	static TSubclassOf<UQPFactoryCustomizationDescriptor_Material> GetGlobalDefaultMatDescForMaterialCategory(
		APlayerController* playerController, TSubclassOf<UQPCategory> materialCategory);
	UFUNCTION(BlueprintCallable)
	static void SetGlobalDefaultMaterialDescriptor(APlayerController* playerController,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc, bool updateHotbarShortcuts);
	UFUNCTION(BlueprintCallable)
	static void UpdateHotbarShortcutsForSpecifiedMaterialDescriptor(
		APlayerController* playerController, TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc);

	// What menus list (QPMenuFunctions.cpp). Recipes stand by menu priority, what paints after what makes. Categories and items come once,
	// in the order in which they are met, unless something else is said. A category of another kind than asked for counts as none.

	static void GetAvailableRecipesInCategory(
		UObject* worldContext, TSubclassOf<UQPCategory> category, TArray<TSubclassOf<UQPRecipe>>& out_recipes);
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetAvailableRecipesInSubCategory(UObject* worldContext, TSubclassOf<UQPCategory> category,
		TSubclassOf<UQPCategory> subCategory, TArray<TSubclassOf<UQPRecipe>>& out_recipes);
	/** In that material, where there is such a variant. */
	UFUNCTION(BlueprintCallable)
	static void GetAvailableRecipesForMaterialDescriptorInSubCategory(APlayerController* playerController,
		TSubclassOf<UQPCategory> category, TSubclassOf<UQPCategory> subCategory,
		TSubclassOf<UQPFactoryCustomizationDescriptor> materialDesc, TArray<TSubclassOf<UQPRecipe>>& out_recipes);
	/** In the material that the player has chosen there. */
	UFUNCTION(BlueprintCallable)
	static void GetAvailableRecipesWithDefaultMaterialInSubCategory(APlayerController* playerController,
		TSubclassOf<UQPCategory> category, TSubclassOf<UQPCategory> subCategory, TArray<TSubclassOf<UQPRecipe>>& out_recipes);
	/** Materials in which something there can be built. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetValidMaterialRecipesSubCategory(UObject* worldContext, TSubclassOf<UQPCategory> category,
		TSubclassOf<UQPCategory> subCategory, TArray<TSubclassOf<UQPCustomizationRecipe>>& out_recipes);

	UFUNCTION(BlueprintCallable)
	static TArray<TSubclassOf<UQPCategory>> GetAllCategoriesFromRecipes(
		const TArray<TSubclassOf<UQPRecipe>>& recipes, TSubclassOf<UQPCategory> categoryClass);
	/** By name. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static TArray<TSubclassOf<UQPCategory>> GetAvailableSubCategoriesForCategory(
		UObject* worldContext, TSubclassOf<UQPCategory> category, TSubclassOf<UQPCategory> subCategoryClass);
	UFUNCTION(BlueprintCallable)
	static TArray<TSubclassOf<UQPItemCategory>> GetCategoriesWithAffordableRecipes(
		AQPCharacterPlayer* playerCharacter, TSubclassOf<UObject> producerClass);
	/** Of what the sink's shop sells now. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetSubCategoriesForSchematicCategory(UObject* worldContext, TSubclassOf<UQPSchematicCategory> schematicCategory,
		TArray<TSubclassOf<UQPSchematicCategory>>& out_subCategories);
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetVisibleSubCategoriesForSchematicCategory(UObject* worldContext,
		TSubclassOf<UQPSchematicCategory> schematicCategory, ESchematicType schematicType,
		TArray<TSubclassOf<UQPSchematicCategory>>& out_subCategories);

	/** All that available recipes take or give and belts can carry, by name. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetAllDescriptorsSorted(UObject* worldContext, TArray<TSubclassOf<UQPItemDescriptor>>& out_descriptors);
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static TArray<TSubclassOf<UQPItemDescriptor>> GetAllItemsInCategory(
		UObject* worldContext, TSubclassOf<UQPItemCategory> itemCategory);
	/** All that any schematic may bring into players' pockets. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetAllPickupableItemDescriptors(UObject* worldContext, TArray<TSubclassOf<UQPItemDescriptor>>& out_descriptors);
	/** Every kind of item that is loaded, by name. */
	UFUNCTION(BlueprintCallable)
	static void Cheat_GetAllDescriptors(TArray<TSubclassOf<UQPItemDescriptor>>& out_descriptors);
	/** Also true for fluids. */
	UFUNCTION(BlueprintPure)
	static bool CanBeOnConveyor(TSubclassOf<UQPItemDescriptor> itemClass);

	/** The group of what the recipe makes, or paints with. */
	UFUNCTION(BlueprintCallable)
	static TSubclassOf<UQPQuickSwitchGroup> GetQuickSwitchGroupFromRecipe(TSubclassOf<UQPRecipe> recipe);
	/** Candidates of the same group; without a group, all without one. */
	UFUNCTION(BlueprintCallable)
	static void GetMatchingQuickSwitchGroupRecipes(TSubclassOf<UQPRecipe> recipe,
		const TArray<TSubclassOf<UQPRecipe>>& candidates, TArray<TSubclassOf<UQPRecipe>>& out_recipes);
	/** The item that stands for a machine, or for whoever else makes recipes. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static TSubclassOf<UQPItemDescriptor> GetRecipeProducerItemDescriptor(
		TSubclassOf<UObject> producerClass, UObject* worldContext);

	// Numbers, times, texts and marks on the map (QPScriptFunctions.cpp).

	UFUNCTION(BlueprintPure)
	static int32 GetMapMarkerID(const FMapMarker& mapMarker, bool& out_hasValidID);
	UFUNCTION(BlueprintPure)
	static bool EqualEqual_FMapMarkerFMapMarker(const FMapMarker& mapMarkerA, const FMapMarker& mapMarkerB);
	UFUNCTION(BlueprintPure)
	static FString Conv_IntToString(int64 number);
	/** The part of a frame is dropped. */
	UFUNCTION(BlueprintPure)
	static int32 Conv_FrameTimeToInt(const FFrameTime& time);
	UFUNCTION(BlueprintPure)
	static FFrameTime Conv_IntToFrameTime(int32 frame);
	UFUNCTION(BlueprintPure)
	static bool EqualEqual_FrameTimeFrameTime(const FFrameTime& a, const FFrameTime& b);
	UFUNCTION(BlueprintPure)
	static bool NotEqual_FrameTimeFrameTime(const FFrameTime& a, const FFrameTime& b);
	UFUNCTION(BlueprintPure)
	static float LogX(float base, float value);
	/** In steps of one part in ten times the digits: two digits give twentieths. */
	UFUNCTION(BlueprintPure)
	static float RoundFloatWithPrecision(float value, int32 MaximumFractionalDigits);
	/** "01:02:05". A day has no end. */
	UFUNCTION(BlueprintPure)
	static FString SecondsToTimeString(float inSeconds);
	/** As on a map: heights do not count. */
	UFUNCTION(BlueprintPure)
	static bool SegmentIntersection(FVector SegmentBeginA, FVector SegmentEndA, FVector SegmentBeginB, FVector SegmentEndB);
	UFUNCTION(BlueprintPure)
	static bool VolumeEncompassesPoint(AVolume* volume, FVector inPoint, float& outDistanceToPoint, float sphereRadius);
	/** Capitals do not count. */
	UFUNCTION(BlueprintCallable)
	static void SortStrings(UPARAM(ref) TArray<FString>& strings, bool sortAscending);
	/** What players type where a number is asked for. False, and no text, when it is none. */
	UFUNCTION(BlueprintPure)
	static bool EvaluateMathExpression(const FString& expression, FText& out_value);
	/** Without translation. */
	UFUNCTION(BlueprintPure)
	static FString BuildSourceString(const FText& text);
	/** Also for the next start of the game. An unknown one changes nothing. */
	UFUNCTION(BlueprintCallable)
	static void ChangeLanguage(const FString& cultureName);
	UFUNCTION(BlueprintPure)
	static FString GetLanguage();
	UFUNCTION(BlueprintPure)
	static FString GetVersionString();
	UFUNCTION(BlueprintPure)
	static bool IsAlphaBuild() { return true; }
	/** Scripts read no files: always false. */
	UFUNCTION(BlueprintCallable)
	static bool FileLoadString(const FString& AbsoluteFilePath, FString& String);

	UFUNCTION(BlueprintCallable)
	static void UpdateUseState(UPARAM(ref) FUseState& useState, TSubclassOf<UQPUseState> newState);
	/** Walkers go around it, although nobody collides with it. */
	UFUNCTION(BlueprintCallable)
	static void SetWaterCollisionSettings(UStaticMeshComponent* Target);
	/** What the component tells its materials; -1 where it says nothing. */
	UFUNCTION(BlueprintPure)
	static float GetPrimitiveDataFromIndex(int32 index, UPrimitiveComponent* component);
	UFUNCTION(BlueprintPure)
	static float GetPrimitiveDefaultDataFromIndex(int32 index, UPrimitiveComponent* component);

	// The state of an item, as the struct that a script knows.

	template <typename StructType>
	static FQPDynamicStruct MakeDynamicStruct(const StructType& value)
	{
		return FQPDynamicStruct(StaticStruct<StructType>(), &value);
	}
	/** False, and no value, when it holds something else. */
	template <typename StructType>
	static bool BreakDynamicStruct(const FQPDynamicStruct& dynamicStruct, StructType& out_value)
	{
		const bool isKnown = dynamicStruct.IsValid() && dynamicStruct.GetStruct()->IsChildOf(StaticStruct<StructType>());
		if (isKnown)
		{
			out_value = *static_cast<const StructType*>(dynamicStruct.GetStructValueRaw());
		}
		return isKnown;
	}

	// Waiting (QPWaitFunctions.cpp): asks in every frame, and then goes on where the information says. Nothing follows when what is
	// waited for can never come. Out-values are written later, so they live as long as the target of the call.

	/** Until the predicate answers true. */
	UFUNCTION(BlueprintCallable, meta = (Latent, LatentInfo = "LatentInfo", WorldContext = "WorldContextObject"))
	static void WaitForCondition(UObject* WorldContextObject, FLatentActionInfo LatentInfo, const FQPWaitPredicate& Predicate,
		bool ExecuteOnDedicatedServer);
	/** Of the player at this machine. */
	UFUNCTION(BlueprintCallable, meta = (Latent, LatentInfo = "LatentInfo", WorldContext = "WorldContextObject"))
	static void WaitForQPHud(UObject* WorldContextObject, FLatentActionInfo LatentInfo, AQPHUD*& out_HUD);
	UFUNCTION(BlueprintCallable, meta = (Latent, LatentInfo = "LatentInfo", WorldContext = "WorldContextObject"))
	static void WaitForGameUI(UObject* WorldContextObject, FLatentActionInfo LatentInfo, UQPGameUI*& out_GameUI);
	UFUNCTION(BlueprintCallable, meta = (Latent, LatentInfo = "LatentInfo", WorldContext = "WorldContextObject"))
	static void WaitForPlayerState(UObject* WorldContextObject, FLatentActionInfo LatentInfo,
		AQPPlayerController* PlayerController, AQPPlayerState*& out_playerState);
	/** All services of the game have arrived. */
	UFUNCTION(BlueprintCallable, meta = (Latent, LatentInfo = "LatentInfo", WorldContext = "WorldContextObject"))
	static void WaitForValidSubsystems(UObject* WorldContextObject, FLatentActionInfo LatentInfo);

	/** The focus came from keys or a gamepad. */
	UFUNCTION(BlueprintPure)
	static bool IsNavigationEvent(const FFocusEvent& focusEvent) { return focusEvent.GetCause() == EFocusCause::Navigation; }
	/** Whether the person at this machine plays with a gamepad now. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static bool IsUsingController(const UObject* worldContext);

	// Outlines (QPOutlineFunctions.cpp).

	UFUNCTION(BlueprintCallable)
	static void ShowOutline(UPrimitiveComponent* comp, EOutlineColor color);
	UFUNCTION(BlueprintCallable)
	static void HideOutline(UPrimitiveComponent* comp);
};
