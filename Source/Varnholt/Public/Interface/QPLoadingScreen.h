#pragma once

#include "Components/Widget.h"
#include "QPLoadingScreen.generated.h"

class SQPMinimalLoadingScreen;

/** What the first loading screen shows, for the content of later ones. */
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
