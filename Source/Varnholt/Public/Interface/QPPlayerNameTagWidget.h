#pragma once

#include "Blueprint/UserWidget.h"
#include "Math/Color.h"
#include "QPPlayerNameTagWidget.generated.h"

class AQPHUD;
class UTexture2D;

/** The name over a player's head, for the others. The character fills it. */
UCLASS(Abstract)
class VARNHOLT_API UQPPlayerNameTagWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void UpdatePlayerData(const FString& name, const FLinearColor& color, bool isOnline, bool isCheckmarked);
	/** Content shows what the members hold now. */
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
	/** In place of the usual icon. */
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UTexture2D> mOverrideIcon;
	/** For content to keep one. */
	UPROPERTY(BlueprintReadWrite, Transient)
	TObjectPtr<UTexture2D> mCachedIcon;

private:
	/** Whoever hides everything that lies over the world hides the names, too. */
	UFUNCTION()
	void OnHiddenHUDModeChanged(bool hideHUD);

	UPROPERTY(Transient)
	TObjectPtr<AQPHUD> mCachedLocalHUD;
};
