#pragma once

#include "Components/Widget.h"
#include "QPLoadingScreen.generated.h"

class SQPMinimalLoadingScreen;

/** Looks like the first loading screen. Used by the content of later loading screens. */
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
