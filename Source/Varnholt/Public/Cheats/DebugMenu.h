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

/** One line of a menu. Which members count depends on its type. */
USTRUCT()
struct FDebugMenuItem
{
	GENERATED_BODY()

	/** None for a separator. A menu below this one has the same name. */
	FName Name;
	EDebugMenuItemType Type = EDebugMenuItemType::MenuItem;
	/** With "|" between them. */
	FString Choices;
	FString Selection;
	FString DefaultChoice;
	bool bValue = false;
	bool bDefault = false;
	float Min = 0.f;
	float Max = 0.f;
	float Value = 0.f;
	float Default = 0.f;
	/** Its value is found again the next time, in the debug settings under its name. */
	bool bSettings = false;
	IConsoleVariable* CVar = nullptr;
	/** What the variable's values are called, in their order. */
	TMap<int32, FString> CVarChoices;
};

USTRUCT()
struct FWindowText
{
	GENERATED_BODY()

	FString Text;
	FLinearColor Color;
	/** Behind the text before it. */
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

/** What is drawn over the game in each frame. */
USTRUCT()
struct FDebugStickyDrawContext
{
	GENERATED_BODY()
};

DECLARE_MULTICAST_DELEGATE_OneParam(FOnDebugDraw, FDebugStickyDrawContext);

/**
 * The menus and text windows of developers, as content declares them in ReceiveInit. Each function answers the name it was given, so that
 * calls can be strung together.
 *
 * This is what there is, not how it looks: whoever shows it reads it, and writes back what people change. Game thread.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UDebugMenu : public UObject
{
	GENERATED_BODY()
public:
	UWorld* GetWorld() const override;
	/** The menu of the world's game; null while nobody shows any. */
	UFUNCTION(BlueprintPure)
	static UDebugMenu* Get(const UWorld* World);

	/** Content declares its menus here. */
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveInit();
	/** Gives stored check boxes and sliders their values, and tells each to the function of the item's name. */
	void InitCustomMenuItems();

	// Items. A menu is there from its first one on.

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
	/** For a window, which loses what it held. */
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

	// Windows. What is written to one that nobody has declared is lost.

	/** An empty one, in the place of any of that name. */
	UFUNCTION(BlueprintCallable)
	void Window(FName Window, FName& OutWindow);
	UFUNCTION(BlueprintCallable)
	void WindowText(FName Window, const FString& Text, FLinearColor Color, bool SameLine, int32 Indent, FName& OutWindow);
	UFUNCTION(BlueprintCallable)
	void WindowKeyValue(FName Window, FName Key, const FString& Value, FName& OutWindow);
	/** Of its lines. */
	UFUNCTION(BlueprintCallable)
	void ClearWindow(FName Window, FName& OutWindow);

	// For whoever shows it.

	/** Null: stored items have their defaults. */
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UDebugSettings> Settings;
	UPROPERTY()
	TObjectPtr<UDebugFPSGraph> FPSGraph;
	/** Once a frame while anything is shown. */
	FOnDebugDraw OnDebugDraw;
	TMap<FName, TArray<FDebugMenuItem>> Menus;
	/** Menus that stand in other menus. */
	TArray<FName> SubMenus;
	TMap<FName, FDebugWindow> Windows;

private:
	/** Unless its name is one of this class's functions. */
	void AddItem(FName menu, FDebugMenuItem&& item);
	void AddVariable(FName menu, FDebugMenuItem&& item, const FString& variable);
};

UCLASS()
class VARNHOLT_API UDebugMenuSubsystem : public UGameInstanceSubsystem
{
	GENERATED_BODY()
public:
	/** Set by whoever shows it. */
	UPROPERTY()
	TObjectPtr<UDebugMenu> DebugMenu;
};

/** How many frames a second there were lately. Made by whoever shows the menu, once the game has one. */
UCLASS()
class VARNHOLT_API UDebugFPSGraph : public UObject
{
	GENERATED_BODY()
public:
	void PostInitProperties() override;

	const TArray<float>& GetSamples() const { return Samples; }

private:
	/** Takes one more sample. */
	void DrawDebug(FDebugStickyDrawContext context);

	TArray<float> Samples;
	/** Dots on the screen. */
	int32 Width = 480;
	int32 WidthOfSample = 4;
	float GoodRate = 60.f;
};
