#pragma once

#include "Components/Widget.h"
#include "QPLoadingScreen.generated.h"

class SQPMinimalLoadingScreen;

/** Shows the same picture as the loading screen at the start of the game. Widget Blueprints use it in later loading screens. */
UCLASS()
class VARNHOLT_API UQPLoadingScreen : public UWidget
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void SetStatusText(const FText& inText);
	void SynchronizeProperties() override;
	void ReleaseSlateResources(bool releaseChildren) override;

protected:
	TSharedRef<SWidget> RebuildWidget() override;

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText mStatusText;

private:
	TSharedPtr<SQPMinimalLoadingScreen> mLoadingScreenWidget;
};
