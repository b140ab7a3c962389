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

/** How a component is attached in an actor class. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPComponentParentAttachmentInfo
{
	GENERATED_BODY()

	/** Null for the root component. */
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<USceneComponent> ParentComponent;
	UPROPERTY(BlueprintReadOnly)
	FName AttachToSocketName;
};

/** General functions. Game thread only. Without a world, or with null arguments, they return null, an empty value or false. */
UCLASS()
class VARNHOLT_API UQPBlueprintFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	// Actors

	/** Finds actors whose collision overlaps the sphere, each only once. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "WorldContextObject"))
	static void GetActorsInRadius(UObject* WorldContextObject, FVector inLocation, float inRadius,
		TSubclassOf<AActor> inActorClass, TArray<AActor*>& result);
	/** Returns the squared distance to the closest viewpoint of a player. Very large without players. */
	UFUNCTION(BlueprintPure)
	static float FindClosestPlayerSq(AActor* source);
	UFUNCTION(BlueprintPure)
	static AActor* GetOuterActor(const UObject* obj);
	UFUNCTION(BlueprintPure)
	static bool HasActorBegunPlay(AActor* InActor);
	UFUNCTION(BlueprintPure)
	static bool IsInAlwaysLoadedLevel(AActor* actor);

	// Components that actors of a class will have, read without spawning an actor. These functions append to their output parameters.

	UFUNCTION(BlueprintCallable)
	static void GetAllComponentsInClass(TSubclassOf<AActor> actorClass, TSubclassOf<UActorComponent> componentClass,
		TArray<UActorComponent*>& out_components, TMap<USceneComponent*, FQPComponentParentAttachmentInfo>& out_parents);
	/** Returns the transform relative to the actor. `component` comes from GetAllComponentsInClass. */
	static FTransform GetTransformInActors(TSubclassOf<AActor> actorClass, USceneComponent* component);
	UFUNCTION(BlueprintCallable)
	static void GetAllMeshComponentsInClass(TSubclassOf<AActor> inClass, TArray<UMeshComponent*>& out_components);

	/** Returns the class itself if it is native, or else its nearest native base class. */
	static UClass* FindNativeClass(UClass* type);

	// Players

	/** On a client, contains only its own player controller. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContextObject"))
	static TArray<AQPPlayerController*> GetAllPlayerControllersInSession(UObject* worldContextObject);
	static AQPPlayerController* GetLocalPlayerController(const UObject* worldContextObject);
	/** If the player is the host, ends the game for everybody. Other players only leave it. */
	static void SendLocalPlayerToMainMenu(UWorld* world);
	UFUNCTION(BlueprintCallable)
	static void TravelToMainMenu(APlayerController* playerController);
	/** Null if the game instance is of another class. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static UQPGameInstance* GetQPGameInstance(UObject* worldContext);
	UFUNCTION(BlueprintPure)
	static bool IsLocallyHumanControlled(APawn* pawn);

	// Locations

	/**
	 * Returns true if the buildings within closeDistance count as a base. If closeDistance is 0,
	 * AQPBuildableSubsystem::GetDistanceConsideredClose is used.
	 */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static bool IsLocationNearABase(UObject* worldContext, FVector inLocation, float closeDistance);
	/** Same as IsLocationNearABase(), but checks the buildings in `results` instead of searching for buildings. */
	static bool IsLocationNearABaseFromResult(
		UObject* worldContext, FVector inLocation, float closeDistance, const TArray<FOverlapResult>& results);
	static bool TryConvertShortMapNameToTopLevelAssetPath(const FString& shortMapName, FTopLevelAssetPath& out_path);

	// Conversion of save headers to objects, because the entries of UI lists have to be objects

	UFUNCTION(BlueprintPure)
	static UObject* Conv_SaveHeaderToObject(const FSaveHeader& saveHeader);
	UFUNCTION(BlueprintPure)
	static UObject* Conv_SessionSaveStructToObject(const FSessionSaveStruct& sessionSaveStruct);

	// Effects and rendering

	/** Returns true if a local player could see an impact effect at this location. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static bool ImpactEffectIsRelevant(UObject* worldContext, APawn* instigator, FVector spawnLocation, float visibleCullDistance,
		float alwaysSuccessDistance, bool skipLOSCheck);
	/** Checks only the distance, for effects that do not have to be visible. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static bool ImpactEffectIsWithinDistance(
		UObject* worldContext, APawn* instigator, FVector spawnLocation, float visibleCullDistance);
	/** Spawns an effect from a Niagara system or an older particle system. The component destroys itself when the effect has ended. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "WorldContext"))
	static UFXSystemComponent* SpawnParticleSystemAtLocationFromFXSystem(
		UObject* WorldContext, UFXSystemAsset* Asset, FVector Location, FRotator Rotation, FVector Scale);
	UFUNCTION(BlueprintCallable)
	static void ED_SetMinDrawDistance(UStaticMeshComponent* Comp, float Distance);
	/** Sets how far the shadows of the light are traced. */
	UFUNCTION(BlueprintCallable)
	static void SetTraceDistance(UDirectionalLightComponent* DirectionalLight, float Value);
	/** Has to be called if the key hints change while the same widget keeps the focus. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "WorldContextObject"))
	static void NotifyKeyHintsChanged(UObject* WorldContextObject);
	/** If `occlude` is true, the actor hides the parts of outlines that are behind it. */
	UFUNCTION(BlueprintCallable)
	static void OccludeOutlineByActor(AActor* actor, bool occlude);
	UFUNCTION(BlueprintCallable)
	static void OccludeOutlineByComponent(UPrimitiveComponent* comp, bool occlude);

	/** Tag of components on which characters take no damage from a fall. */
	UFUNCTION(BlueprintPure)
	static FName GetComponentFlagSoftLanding() { return TEXT("SoftLanding"); }
	/** Always zero, because there is no editor camera in a game. */
	UFUNCTION(BlueprintPure)
	static FVector GetEditorCameraLocation() { return FVector::ZeroVector; }

	// Popups on the player's HUD (QPWidgetFunctions.cpp). Nothing happens if the player has no UI

	UFUNCTION(BlueprintCallable)
	static void AddPopup(APlayerController* controller, FText Title, FText Body, const FPopupConfirmClicked& ConfirmClickDelegate,
		EPopupId PopupID, TSubclassOf<UUserWidget> popupClass, UObject* popupInstigator);
	/** If restoreFocusOnClose is set, closing the popup returns the focus to the widget that has the focus now. */
	UFUNCTION(BlueprintCallable)
	static void AddPopupWithCloseDelegate(APlayerController* controller, FText Title, FText Body,
		const FPopupClosed& CloseDelegate, EPopupId PopupID, TSubclassOf<UUserWidget> popupClass, UObject* popupInstigator,
		bool restoreFocusOnClose);
	UFUNCTION(BlueprintCallable)
	static void AddPopupWithContent(APlayerController* controller, FText Title, FText Body, const FPopupClosed& CloseDelegate,
		UQPPopupWidgetContent* Content, EPopupId PopupID, UObject* popupInstigator, bool restoreFocusOnClose);
	/** Removes pending popups of this class. A popup that is open stays open. */
	UFUNCTION(BlueprintCallable)
	static void ClearPopupQueueOfClass(APlayerController* controller, TSubclassOf<UUserWidget> widgetClass);
	/** Removes pending popups with content of this class, and closes the open popup if it has such content. */
	UFUNCTION(BlueprintCallable)
	static void ClearPopupQueueOfContentClass(APlayerController* controller, TSubclassOf<UQPPopupWidgetContent> contentClass);
	UFUNCTION(BlueprintCallable)
	static void ClosePopup(APlayerController* controller);

	// Searching for widgets inside another widget. These functions append to foundWidgets, parents before their children

	UFUNCTION(BlueprintCallable)
	static void GetAllChildWidgetsOfClass(UWidget* rootWidget, TSubclassOf<UWidget> widgetClass, TArray<UWidget*>& foundWidgets);
	/** Finds widgets of any of these classes, each only once. */
	UFUNCTION(BlueprintCallable)
	static void GetAllChildWidgetsOfAnyClass(
		UWidget* rootWidget, const TArray<TSubclassOf<UWidget>>& widgetClasses, TArray<UWidget*>& foundWidgets);
	/** Without bUseIsReallyVisible, the result also contains visible widgets inside hidden ones. */
	UFUNCTION(BlueprintCallable)
	static void GetVisibleChildWidgetsOfClass(
		UWidget* rootWidget, TSubclassOf<UWidget> widgetClass, bool bUseIsReallyVisible, TArray<UWidget*>& foundWidgets);
	UFUNCTION(BlueprintCallable)
	static UWidget* GetFirstChildWidgetOfClass(UWidget* rootWidget, TSubclassOf<UWidget> widgetClass);
	/** Searches all parents, even outside the user widget that contains the child. */
	UFUNCTION(BlueprintCallable)
	static UWidget* GetFirstParentWidgetOfClass(UWidget* childWidget, TSubclassOf<UWidget> widgetClass);
	/** Searches the user widget that contains hierarchyContext, breadth-first. Does not search inside other user widgets. */
	UFUNCTION(BlueprintCallable)
	static void GetAllWidgetsOfClassInHierarchy(
		UWidget* hierarchyContext, TSubclassOf<UWidget> widgetClass, TArray<UWidget*>& foundWidgets);
	/** Returns true if the widget and all widgets that contain it are visible. */
	UFUNCTION(BlueprintPure)
	static bool IsReallyVisible(const UWidget* Widget);
	UFUNCTION(BlueprintPure)
	static bool HasAnyVisibleChildren(UPanelWidget* panel);
	/** Returns the next widget in the same panel; null after the last one. */
	UFUNCTION(BlueprintPure)
	static UWidget* GetNextChild(UWidget* widget);
	UFUNCTION(BlueprintPure)
	static UWidget* GetPreviousChild(UWidget* widget);
	/** Removes the child with this index from the panel. A user widget returns to the widget pool of the HUD. */
	UFUNCTION(BlueprintCallable)
	static void RemoveAndReleaseChildFromPanel(AQPHUD* hud, UPanelWidget* panelWidget, int32 index);
	UFUNCTION(BlueprintCallable)
	static void RemoveAndReleaseAllChildsFromPanel(AQPHUD* hud, UPanelWidget* panelWidget);

	// These functions return the innermost user widget around the focused widget, or the innermost one of the given class or interface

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
	/** Returns the widget, or the first one inside it that accepts the focus. */
	UFUNCTION(BlueprintPure)
	static UWidget* FindWidgetToFocus(UWidget* Widget, EQPFocusReason FocusReason);

	// Search for neighboring widgets, for gamepad navigation. Returned distances are horizontal (X) and vertical (Y)

	UFUNCTION(BlueprintPure)
	static FVector2D GetShortestDistance(const FGeometry& fromGeometry, const FGeometry& toGeometry);
	UFUNCTION(BlueprintPure)
	static FVector2D GetLongestDistance(const FGeometry& fromGeometry, const FGeometry& toGeometry);
	UFUNCTION(BlueprintPure)
	static UWidget* FindClosestWidget(
		const FGeometry& geometry, const TArray<UWidget*>& widgets, bool bOnlyVisible, bool bOnlyFocusable);
	/** Finds the nearest visible child of a panel. */
	UFUNCTION(BlueprintPure)
	static UWidget* FindClosestChild(const FGeometry& geometry, UPanelWidget* parentWidget);
	/** Finds the widget at the other end of the nearest column, vertically farthest from `geometry`. */
	UFUNCTION(BlueprintPure)
	static UWidget* FindOppositeWidgetY(
		const FGeometry& geometry, const TArray<UWidget*>& widgets, bool bOnlyVisible, bool bOnlyFocusable);
	UFUNCTION(BlueprintPure)
	static bool IsWidgetUnderCursor(ULocalPlayer* localPlayer, UWidget* widget);

	// Text and keys

	/** Shortens the text and adds the suffix if the text is wider than horizontalOffset pixels. */
	UFUNCTION(BlueprintPure)
	static FText CutTextByPixelOffset(
		const FText& text, const FSlateFontInfo& inFontInfo, int32 horizontalOffset, const FString& suffix);
	UFUNCTION(BlueprintCallable)
	static void CopyTextToClipboard(FText textToCopy);
	UFUNCTION(BlueprintCallable)
	static FText CopyTextFromClipboard();
	/** Returns true while the key is held, even if a widget has already handled it. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "WorldContextObject"))
	static bool GetKeyState(const UObject* WorldContextObject, FKey Key);
	UFUNCTION(BlueprintCallable)
	static void SimulateKeyDownEvent(FKeyEvent keyEvent);
	UFUNCTION(BlueprintCallable)
	static void SimulateKeyUpEvent(FKeyEvent keyEvent);
	/** Scrolls to the end two ticks later, because the positions of new children are not known before. */
	UFUNCTION(BlueprintCallable)
	static void ScrollToEndAfterTwoTicks(UScrollBox* scrollBox);

	// Significance: notifying objects when players come near and when they leave (QPSignificanceFunctions.cpp). Objects without
	// IQPSignificanceInterface are ignored

	/** Null if the world has no significance manager. */
	static UQPSignificanceManager* GetSignificanceManager(const UWorld* world);
	/** Registers an object that never moves. The object is notified when players come near and when they leave. */
	UFUNCTION(BlueprintCallable)
	static void AddStaticSignificance(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveStaticSignificance(UObject* worldContext, UObject* object);

	// Registration of moving objects. Without a significance manager, they are always significant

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
	/** desiredDistance is ignored if the object has its own range. */
	UFUNCTION(BlueprintCallable)
	static void AddGainSignificanceObjectToSignificanceManager(UObject* worldContext, UObject* object, float desiredDistance);

	// Removing objects from the significance manager. The objects get no callback.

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

	/**
	 * Calls GainedNetSignificance() when the first player of the session comes near the object, and LostNetSignificance() when the last
	 * leaves.
	 */
	UFUNCTION(BlueprintCallable)
	static void AddToServerSideSignificanceOctTree(UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveFromServerSideSignificanceOctTree(UObject* object);

	// Customization (QPCustomizationFunctions.cpp)

	/** Applies colors, pattern, material and finish to all meshes and instances of the actor, or only to the given mesh. */
	UFUNCTION(BlueprintCallable)
	static void ApplyCustomizationPrimitiveData(
		AActor* actor, const FFactoryCustomizationData& customizationData, int32 colorSlot, UMeshComponent* mesh = nullptr);
	/** Applies the colors that the actor has before players paint it. */
	UFUNCTION(BlueprintCallable)
	static void ApplyDefaultColorPrimitiveData(AActor* actor);
	/** Sets the materials of the skin on the meshes. Each entry of the skin names the component that it belongs to. */
	UFUNCTION(BlueprintCallable)
	static void ApplySkinDataToMeshArray(const TArray<UMeshComponent*>& meshes, const FFactorySkinComponentGroup& skinData);

	/** Sets out_slot to the colors of the swatch, which may be the local player's own. Does nothing if there are none. */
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
	/** Reads linear values, although LinearColorToHex() writes sRGB values. */
	UFUNCTION(BlueprintPure)
	static FLinearColor HexToLinearColor(const FString& hex);
	UFUNCTION(BlueprintPure)
	static FString LinearColorToHex(FLinearColor color);

	// Customization descriptors. For a wrong kind of customization, these functions return -1, null or false, and do not change their
	// output parameters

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
	/** Finds all customizations of the class `customizationClass` that the players have unlocked. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetAllAvailableCustomizations(UObject* worldContext,
		TArray<TSubclassOf<UQPFactoryCustomizationDescriptor>>& out_customizations,
		TSubclassOf<UQPFactoryCustomizationDescriptor> customizationClass);
	UFUNCTION(BlueprintCallable)
	static void GetCustomizationsFromCollectionClass(TSubclassOf<UQPFactoryCustomizationCollection> collection,
		TArray<TSubclassOf<UQPFactoryCustomizationDescriptor>>& out_customizations);
	/** Sorts by menu priority. The array must not contain null. */
	UFUNCTION(BlueprintCallable)
	static void SortCustomizationRecipes(UPARAM(ref) TArray<TSubclassOf<UQPCustomizationRecipe>>& recipes);

	// Materials: variants of a building in another material

	UFUNCTION(BlueprintCallable)
	static void GetMaterialCustomizationBuildableMap(TSubclassOf<UQPFactoryCustomizationDescriptor> inClass,
		TMap<TSubclassOf<AQPBuildable>, TSubclassOf<UQPRecipe>>& out_buildableMap);
	/** Finds the material of a building class among the materials that players have unlocked. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static TSubclassOf<UQPFactoryCustomizationDescriptor_Material> GetMaterialDescriptorForBuildableClass(
		UObject* worldContext, TSubclassOf<AQPBuildable> buildableClass);
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static TSubclassOf<UQPFactoryCustomizationDescriptor_Material> GetMaterialDescriptorForBuildingDescriptor(
		UObject* worldContext, TSubclassOf<UQPBuildDescriptor> buildDescriptor);
	UFUNCTION(BlueprintPure)
	static bool GetIsCategoryDefaultForMaterialDesc(TSubclassOf<UQPFactoryCustomizationDescriptor_Material> inClass);

	// Materials that the player has chosen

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

	// Lists for menus (QPMenuFunctions.cpp). Recipes are sorted by menu priority, customization recipes last. Categories and items keep the
	// order in which they were found, unless a function's comment says otherwise. categoryClass and subCategoryClass filter the result

	static void GetAvailableRecipesInCategory(
		UObject* worldContext, TSubclassOf<UQPCategory> category, TArray<TSubclassOf<UQPRecipe>>& out_recipes);
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetAvailableRecipesInSubCategory(UObject* worldContext, TSubclassOf<UQPCategory> category,
		TSubclassOf<UQPCategory> subCategory, TArray<TSubclassOf<UQPRecipe>>& out_recipes);
	/** Finds recipes that use this building material, and recipes that do not depend on a material. */
	UFUNCTION(BlueprintCallable)
	static void GetAvailableRecipesForMaterialDescriptorInSubCategory(APlayerController* playerController,
		TSubclassOf<UQPCategory> category, TSubclassOf<UQPCategory> subCategory,
		TSubclassOf<UQPFactoryCustomizationDescriptor> materialDesc, TArray<TSubclassOf<UQPRecipe>>& out_recipes);
	/** Finds recipes that use the building material that the player has chosen for the sub-category. */
	UFUNCTION(BlueprintCallable)
	static void GetAvailableRecipesWithDefaultMaterialInSubCategory(APlayerController* playerController,
		TSubclassOf<UQPCategory> category, TSubclassOf<UQPCategory> subCategory, TArray<TSubclassOf<UQPRecipe>>& out_recipes);
	/** Finds the materials in which at least one building of the sub-category can be built. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetValidMaterialRecipesSubCategory(UObject* worldContext, TSubclassOf<UQPCategory> category,
		TSubclassOf<UQPCategory> subCategory, TArray<TSubclassOf<UQPCustomizationRecipe>>& out_recipes);

	UFUNCTION(BlueprintCallable)
	static TArray<TSubclassOf<UQPCategory>> GetAllCategoriesFromRecipes(
		const TArray<TSubclassOf<UQPRecipe>>& recipes, TSubclassOf<UQPCategory> categoryClass);
	/** The result is sorted by name. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static TArray<TSubclassOf<UQPCategory>> GetAvailableSubCategoriesForCategory(
		UObject* worldContext, TSubclassOf<UQPCategory> category, TSubclassOf<UQPCategory> subCategoryClass);
	UFUNCTION(BlueprintCallable)
	static TArray<TSubclassOf<UQPItemCategory>> GetCategoriesWithAffordableRecipes(
		AQPCharacterPlayer* playerCharacter, TSubclassOf<UObject> producerClass);
	/**
	 * Finds the subcategories of schematicCategory that contain available schematics. Only looks at schematics of the type
	 * EST_ResourceSink.
	 */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetSubCategoriesForSchematicCategory(UObject* worldContext, TSubclassOf<UQPSchematicCategory> schematicCategory,
		TArray<TSubclassOf<UQPSchematicCategory>>& out_subCategories);
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetVisibleSubCategoriesForSchematicCategory(UObject* worldContext,
		TSubclassOf<UQPSchematicCategory> schematicCategory, ESchematicType schematicType,
		TArray<TSubclassOf<UQPSchematicCategory>>& out_subCategories);

	/** All items that available recipes need or produce and that belts can carry, sorted by name. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetAllDescriptorsSorted(UObject* worldContext, TArray<TSubclassOf<UQPItemDescriptor>>& out_descriptors);
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static TArray<TSubclassOf<UQPItemDescriptor>> GetAllItemsInCategory(
		UObject* worldContext, TSubclassOf<UQPItemCategory> itemCategory);
	/** Finds items that players can pick up: items that schematics give, and ingredients and products of unlockable recipes. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void GetAllPickupableItemDescriptors(UObject* worldContext, TArray<TSubclassOf<UQPItemDescriptor>>& out_descriptors);
	/** All loaded item classes, sorted by name. */
	UFUNCTION(BlueprintCallable)
	static void Cheat_GetAllDescriptors(TArray<TSubclassOf<UQPItemDescriptor>>& out_descriptors);
	/** Returns false only for build descriptors and for the resource form RF_HEAT. In spite of its name, returns true for fluids. */
	UFUNCTION(BlueprintPure)
	static bool CanBeOnConveyor(TSubclassOf<UQPItemDescriptor> itemClass);

	/** Returns the quick switch group of the recipe's product. For a customization recipe, returns the group of the customization. */
	UFUNCTION(BlueprintCallable)
	static TSubclassOf<UQPQuickSwitchGroup> GetQuickSwitchGroupFromRecipe(TSubclassOf<UQPRecipe> recipe);
	/** Appends the candidates that have the same quick switch group as the recipe. Recipes without a group match each other. */
	UFUNCTION(BlueprintCallable)
	static void GetMatchingQuickSwitchGroupRecipes(TSubclassOf<UQPRecipe> recipe,
		const TArray<TSubclassOf<UQPRecipe>>& candidates, TArray<TSubclassOf<UQPRecipe>>& out_recipes);
	/** Returns the item that represents producerClass in menus, or null. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static TSubclassOf<UQPItemDescriptor> GetRecipeProducerItemDescriptor(
		TSubclassOf<UObject> producerClass, UObject* worldContext);

	// Numbers, times, texts and map markers (QPScriptFunctions.cpp)

	UFUNCTION(BlueprintPure)
	static int32 GetMapMarkerID(const FMapMarker& mapMarker, bool& out_hasValidID);
	UFUNCTION(BlueprintPure)
	static bool EqualEqual_FMapMarkerFMapMarker(const FMapMarker& mapMarkerA, const FMapMarker& mapMarkerB);
	UFUNCTION(BlueprintPure)
	static FString Conv_IntToString(int64 number);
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
	/** Rounds to multiples of 1 / (10 * MaximumFractionalDigits), not to a number of digits: 2 rounds to multiples of 0.05. */
	UFUNCTION(BlueprintPure)
	static float RoundFloatWithPrecision(float value, int32 MaximumFractionalDigits);
	/** For example "01:02:05". The hours can be greater than 23. */
	UFUNCTION(BlueprintPure)
	static FString SecondsToTimeString(float inSeconds);
	/** Returns true if the two segments cross on a map, where their heights do not matter. */
	UFUNCTION(BlueprintPure)
	static bool SegmentIntersection(FVector SegmentBeginA, FVector SegmentEndA, FVector SegmentBeginB, FVector SegmentEndB);
	UFUNCTION(BlueprintPure)
	static bool VolumeEncompassesPoint(AVolume* volume, FVector inPoint, float& outDistanceToPoint, float sphereRadius);
	/** Ignores case. */
	UFUNCTION(BlueprintCallable)
	static void SortStrings(UPARAM(ref) TArray<FString>& strings, bool sortAscending);
	/** Returns false and does not change out_value if the expression is invalid. */
	UFUNCTION(BlueprintPure)
	static bool EvaluateMathExpression(const FString& expression, FText& out_value);
	/** Returns the text as it is written in the source, without translation. */
	UFUNCTION(BlueprintPure)
	static FString BuildSourceString(const FText& text);
	/** Changes the language, and saves it for the next start of the game. An unknown language changes nothing. */
	UFUNCTION(BlueprintCallable)
	static void ChangeLanguage(const FString& cultureName);
	UFUNCTION(BlueprintPure)
	static FString GetLanguage();
	UFUNCTION(BlueprintPure)
	static FString GetVersionString();
	UFUNCTION(BlueprintPure)
	static bool IsAlphaBuild() { return true; }
	/** Always returns false, because Blueprints must not read files. */
	UFUNCTION(BlueprintCallable)
	static bool FileLoadString(const FString& AbsoluteFilePath, FString& String);

	UFUNCTION(BlueprintCallable)
	static void UpdateUseState(UPARAM(ref) FUseState& useState, TSubclassOf<UQPUseState> newState);
	/** Makes a water surface an obstacle for navigation, although it has no collision. */
	UFUNCTION(BlueprintCallable)
	static void SetWaterCollisionSettings(UStaticMeshComponent* Target);
	/** Returns a value that the component passes to its materials, or -1 if there is none at this index. */
	UFUNCTION(BlueprintPure)
	static float GetPrimitiveDataFromIndex(int32 index, UPrimitiveComponent* component);
	UFUNCTION(BlueprintPure)
	static float GetPrimitiveDefaultDataFromIndex(int32 index, UPrimitiveComponent* component);

	// Conversion between an item state (FQPDynamicStruct) and the struct type that a Blueprint uses

	template <typename StructType>
	static FQPDynamicStruct MakeDynamicStruct(const StructType& value)
	{
		return FQPDynamicStruct(StaticStruct<StructType>(), &value);
	}
	/** Returns false and does not change out_value if dynamicStruct contains a value of another type. */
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

	// Waiting (QPWaitFunctions.cpp). These Blueprint nodes continue when a condition is met, or never if it can no longer be met. C++ code
	// must not pass local variables as output parameters, because they are written later

	UFUNCTION(BlueprintCallable, meta = (Latent, LatentInfo = "LatentInfo", WorldContext = "WorldContextObject"))
	static void WaitForCondition(UObject* WorldContextObject, FLatentActionInfo LatentInfo, const FQPWaitPredicate& Predicate,
		bool ExecuteOnDedicatedServer);
	UFUNCTION(BlueprintCallable, meta = (Latent, LatentInfo = "LatentInfo", WorldContext = "WorldContextObject"))
	static void WaitForQPHud(UObject* WorldContextObject, FLatentActionInfo LatentInfo, AQPHUD*& out_HUD);
	UFUNCTION(BlueprintCallable, meta = (Latent, LatentInfo = "LatentInfo", WorldContext = "WorldContextObject"))
	static void WaitForGameUI(UObject* WorldContextObject, FLatentActionInfo LatentInfo, UQPGameUI*& out_GameUI);
	UFUNCTION(BlueprintCallable, meta = (Latent, LatentInfo = "LatentInfo", WorldContext = "WorldContextObject"))
	static void WaitForPlayerState(UObject* WorldContextObject, FLatentActionInfo LatentInfo,
		AQPPlayerController* PlayerController, AQPPlayerState*& out_playerState);
	UFUNCTION(BlueprintCallable, meta = (Latent, LatentInfo = "LatentInfo", WorldContext = "WorldContextObject"))
	static void WaitForValidSubsystems(UObject* WorldContextObject, FLatentActionInfo LatentInfo);

	/** Returns true if the focus was moved with keys or a gamepad. */
	UFUNCTION(BlueprintPure)
	static bool IsNavigationEvent(const FFocusEvent& focusEvent) { return focusEvent.GetCause() == EFocusCause::Navigation; }
	/** Returns true if the local player currently uses a gamepad. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static bool IsUsingController(const UObject* worldContext);

	// Outlines (QPOutlineFunctions.cpp)

	UFUNCTION(BlueprintCallable)
	static void ShowOutline(UPrimitiveComponent* comp, EOutlineColor color);
	UFUNCTION(BlueprintCallable)
	static void HideOutline(UPrimitiveComponent* comp);
};
