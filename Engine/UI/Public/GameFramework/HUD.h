#pragma once

#include "GameFramework/Actor.h"
#include "HUD.generated.h"

class APlayerController;
class UCanvas;

/** Head-up display: information that a local player sees in front of the world. */
UCLASS(Config = Game, Transient, NotPlaceable)
class ENGINE_API AHUD : public AActor
{
	GENERATED_BODY()

public:
	explicit AHUD(const FObjectInitializer& initializer = FObjectInitializer::Get());

	APlayerController* GetOwningPlayerController() const { return PlayerOwner; }

	/** Enables or disables a category of debug text. "None" disables all categories. */
	UFUNCTION(Exec)
	virtual void ShowDebug(FName DebugType = NAME_None);
	/** Writes the debug texts of view target and player controller to the canvas, if there is one. */
	virtual void ShowDebugInfo(float& yl, float& yPos);
	/** Draws the HUD for one frame. In this engine, it consists only of the debug text. */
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
	/** Categories of debug text that ShowDebug has enabled. */
	UPROPERTY()
	TArray<FName> DebugDisplay;
	UPROPERTY()
	TArray<FName> ToggledDebugCategories;
};
