#pragma once

#include "Containers/Map.h"
#include "Math/Color.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "DebugMenu.generated.h"

class IConsoleVariable;
class UDebugFPSGraph;
class UDebugSettings;

UENUM()
enum class EDebugMenuItemType : uint8
{
	Menu,
	MenuItem,
	ToggleItem,
	ToggleWindow,
	Slider,
	SliderInt,
	CheckBox,
	ComboBox,
	CheckCVar,
	ComboCVar,
	Separator
};

/** One line of a menu. Its type decides which members are used. */
USTRUCT()
struct FDebugMenuItem
{
	GENERATED_BODY()

	/** None for a separator. An item that opens a submenu has the name of this submenu. */
	FName Name;
	EDebugMenuItemType Type = EDebugMenuItemType::MenuItem;
	/** All choices of the item, separated by "|". */
	FString Choices;
	FString Selection;
	FString DefaultChoice;
	bool bValue = false;
	bool bDefault = false;
	float Min = 0.f;
	float Max = 0.f;
	float Value = 0.f;
	float Default = 0.f;
	/** True to store the value in the debug settings, under the name of the item. */
	bool bSettings = false;
	IConsoleVariable* CVar = nullptr;
	/** Display name for each value of the variable. */
	TMap<int32, FString> CVarChoices;
};

USTRUCT()
struct FWindowText
{
	GENERATED_BODY()

	FString Text;
	FLinearColor Color;
	/** True to continue the line of the previous text. */
	bool SameLine = false;
	int32 Indent = 0;
};

USTRUCT()
struct FDebugWindow
{
	GENERATED_BODY()

	FName Name;
	TArray<FWindowText> Texts;
	TMap<FName, FString> KeyValues;
	bool bOpen = false;
};

/** Parameter of the delegate OnDebugDraw. Has no members. */
USTRUCT()
struct FDebugStickyDrawContext
{
	GENERATED_BODY()
};

DECLARE_MULTICAST_DELEGATE_OneParam(FOnDebugDraw, FDebugStickyDrawContext);

/**
 * Menus and text windows for developers. Blueprint classes declare them in ReceiveInit.
 *
 * This class only holds the data. The code that displays the menus reads it, and writes back changes. Game thread only.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UDebugMenu : public UObject
{
	GENERATED_BODY()
public:
	UWorld* GetWorld() const override;
	/** Returns the menu of the game instance. Null if no module displays debug menus. */
	UFUNCTION(BlueprintPure)
	static UDebugMenu* Get(const UWorld* World);

	/** Implemented by Blueprint classes, which declare their menus here. */
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveInit();
	/** Loads the saved values of check boxes and sliders. For each item, calls the Blueprint function with the same name. */
	void InitCustomMenuItems();

	// Items. The first item of a menu creates the menu.

	UFUNCTION(BlueprintCallable)
	void Item(FName Menu, FName Item, FName& OutMenu);
	UFUNCTION(BlueprintCallable)
	void SubMenu(FName Menu, FName Item, FName& OutSubMenu);
	UFUNCTION(BlueprintCallable)
	void Separator(FName Menu, FName& OutMenu);
	UFUNCTION(BlueprintCallable)
	void CheckBox(FName Menu, FName Item, bool bDefault, bool bSettings, FName& OutMenu);
	UFUNCTION(BlueprintCallable)
	void ToggleItem(FName Menu, FName Item, bool bDefault, bool bSettings, FName& OutMenu);
	/** Creates a window, or replaces the one with this name. Adds an item that shows or hides it. */
	UFUNCTION(BlueprintCallable)
	void ToggleWindow(FName Menu, FName Window, bool bDefault, bool bSettings, FName& OutMenu);
	UFUNCTION(BlueprintCallable)
	void Slider(FName Menu, FName Item, float Min, float Max, bool bInt, float Default, bool bSettings, FName& OutMenu);
	UFUNCTION(BlueprintCallable)
	void ComboBox(FName Menu, FName Item, const FString& Choices, const FString& Default, bool bSettings, FName& OutMenu);
	UFUNCTION(BlueprintCallable)
	void CheckCVar(FName Menu, FName Item, const FString& CVar, FName& OutMenu);
	UFUNCTION(BlueprintCallable)
	void ComboCVar(FName Menu, FName Item, const FString& CVar, const TMap<int32, FString>& Choices, FName& OutMenu);
	static TArray<FString> SplitChoices(const FString& choices);

	// Windows. The functions for texts do nothing if the window does not exist.

	/** Creates an empty window, and replaces an existing one with the same name. */
	UFUNCTION(BlueprintCallable)
	void Window(FName Window, FName& OutWindow);
	UFUNCTION(BlueprintCallable)
	void WindowText(FName Window, const FString& Text, FLinearColor Color, bool SameLine, int32 Indent, FName& OutWindow);
	UFUNCTION(BlueprintCallable)
	void WindowKeyValue(FName Window, FName Key, const FString& Value, FName& OutWindow);
	UFUNCTION(BlueprintCallable)
	void ClearWindow(FName Window, FName& OutWindow);

	// For the code that displays the menus

	/** Settings in which the values of menu items are stored. If null, all items have their default values. */
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UDebugSettings> Settings;
	UPROPERTY()
	TObjectPtr<UDebugFPSGraph> FPSGraph;
	/** Called once per frame while anything is displayed. */
	FOnDebugDraw OnDebugDraw;
	TMap<FName, TArray<FDebugMenuItem>> Menus;
	TArray<FName> SubMenus;
	TMap<FName, FDebugWindow> Windows;

private:
	/** Adds an item. Rejects items that have the name of a native function of this class. */
	void AddItem(FName menu, FDebugMenuItem&& item);
	void AddVariable(FName menu, FDebugMenuItem&& item, const FString& variable);
};

UCLASS()
class VARNHOLT_API UDebugMenuSubsystem : public UGameInstanceSubsystem
{
	GENERATED_BODY()
public:
	/** Set by the code that displays the menu. */
	UPROPERTY()
	TObjectPtr<UDebugMenu> DebugMenu;
};

/** Records the frame rate. Created by the code that displays the debug menu. */
UCLASS()
class VARNHOLT_API UDebugFPSGraph : public UObject
{
	GENERATED_BODY()
public:
	void PostInitProperties() override;

	const TArray<float>& GetSamples() const { return Samples; }

private:
	/** Called in each frame. Only adds the current frame rate to Samples. Other code draws the graph. */
	void DrawDebug(FDebugStickyDrawContext context);

	TArray<float> Samples;
	/** In pixels. */
	int32 Width = 480;
	int32 WidthOfSample = 4;
	float GoodRate = 60.f;
};
