#pragma once

#include "Blueprint/UserWidget.h"
#include "Math/Color.h"
#include "QPPlayerNameTagWidget.generated.h"

class AQPHUD;
class UTexture2D;

/** The name above a player's head, shown to the other players. The character sets the data. */
UCLASS(Abstract)
class VARNHOLT_API UQPPlayerNameTagWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void UpdatePlayerData(const FString& name, const FLinearColor& color, bool isOnline, bool isCheckmarked);
	UFUNCTION(BlueprintImplementableEvent)
	void OnPlayerDataUpdated();

	UPROPERTY(BlueprintReadOnly)
	FString mPlayerName;
	UPROPERTY(BlueprintReadOnly)
	FLinearColor mPlayerColor = FLinearColor::Transparent;
	UPROPERTY(BlueprintReadOnly)
	bool mIsPlayerOnline = false;
	UPROPERTY(BlueprintReadOnly)
	bool mIsPlayerCheckmarked = false;
	/** Replaces the default icon if set. */
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UTexture2D> mOverrideIcon;
	/** Cache that only widget Blueprints use. */
	UPROPERTY(BlueprintReadWrite, Transient)
	TObjectPtr<UTexture2D> mCachedIcon;

private:
	/** Hides the name tag while the HUD is hidden. */
	UFUNCTION()
	void OnHiddenHUDModeChanged(bool hideHUD);

	UPROPERTY(Transient)
	TObjectPtr<AQPHUD> mCachedLocalHUD;
};
