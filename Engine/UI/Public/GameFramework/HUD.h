#pragma once

#include "GameFramework/Actor.h"
#include "HUD.generated.h"

class APlayerController;
class UCanvas;

/** Information that a local player sees in front of the world. */
UCLASS(Config = Game, Transient, NotPlaceable)
class ENGINE_API AHUD : public AActor
{
	GENERATED_BODY()

public:
	explicit AHUD(const FObjectInitializer& initializer = FObjectInitializer::Get());

	APlayerController* GetOwningPlayerController() const { return PlayerOwner; }

	/** Switches a category of debug text on or off. "None" switches all off. */
	UFUNCTION(Exec)
	virtual void ShowDebug(FName DebugType = NAME_None);
	/** Writes the debug texts of the view target and the player controller. Does nothing without a canvas. */
	virtual void ShowDebugInfo(float& yl, float& yPos);
	/** Draws a frame, which here consists only of the debug text. */
	virtual void DrawHUD();
	void Tick(float deltaSeconds) override;

	UPROPERTY()
	TObjectPtr<APlayerController> PlayerOwner;
	UPROPERTY()
	uint8 bShowHUD : 1 = true;
	UPROPERTY()
	uint8 bShowDebugInfo : 1 = false;
	/** Null while no debug text is shown. */
	UPROPERTY(Transient)
	TObjectPtr<UCanvas> DebugCanvas;
	/** Enabled categories of debug text. */
	UPROPERTY()
	TArray<FName> DebugDisplay;
	UPROPERTY()
	TArray<FName> ToggledDebugCategories;
};
