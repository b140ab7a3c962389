#pragma once

#include "Blueprint/UserWidget.h"
#include "Decor/Signs/QPPrefabSignData.h"
#include "QPSignPrefabWidget.generated.h"

class UImage;
class URichTextBlock;

/** How a sign arranges its texts and icons. Content makes the layouts; signs that look the same share one widget's picture. */
UCLASS(Abstract)
class VARNHOLT_API UQPSignPrefabWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	// Which widget shows which element.

	UFUNCTION(BlueprintCallable)
	void SetNameToTextWidgetMap(TMap<FString, URichTextBlock*>& nameToTextWidget);
	UFUNCTION(BlueprintCallable)
	void SetNameToIconWidgetMap(TMap<FString, UImage*>& nameToIconWidget);
	TMap<FString, URichTextBlock*> GetNameToTextWidgetMap() const;
	TMap<FString, UImage*> GetNameToIconWidgetMap() const;

	/** The part called "mBackground", if there is one. In the world, the sign's material takes its place. */
	void OnToggleBackground(bool show);

	/** A sign without icons may do with a colour that glows. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool bContainsIcon = false;
	/** What to show, from before it is constructed. */
	UPROPERTY(EditAnywhere, Transient, BlueprintReadWrite)
	FPrefabSignData mPrefabSignData;

protected:
	UPROPERTY(BlueprintReadOnly)
	TMap<FString, TObjectPtr<URichTextBlock>> mNameToTextWidget;
	UPROPERTY(BlueprintReadOnly)
	TMap<FString, TObjectPtr<UImage>> mNameToIconWidget;
};
