#pragma once

#include "Blueprint/UserWidget.h"
#include "Decor/Signs/QPPrefabSignData.h"
#include "QPSignPrefabWidget.generated.h"

class UImage;
class URichTextBlock;

/** Layout of a sign: arranges its texts and icons. Signs that look the same share the picture of one widget. */
UCLASS(Abstract)
class VARNHOLT_API UQPSignPrefabWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	// Widgets for the texts and icons of the sign, by name

	UFUNCTION(BlueprintCallable)
	void SetNameToTextWidgetMap(TMap<FString, URichTextBlock*>& nameToTextWidget);
	UFUNCTION(BlueprintCallable)
	void SetNameToIconWidgetMap(TMap<FString, UImage*>& nameToIconWidget);
	TMap<FString, URichTextBlock*> GetNameToTextWidgetMap() const;
	TMap<FString, UImage*> GetNameToIconWidgetMap() const;

	/** Shows or hides the widget "mBackground". Signs in the world hide it, because their material draws the background. */
	void OnToggleBackground(bool show);

	/** True if the layout shows icons. Glowing signs with neither icons nor visible text are drawn as a plain colored surface. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool bContainsIcon = false;
	/** Content to show. Set before the widget is constructed. */
	UPROPERTY(EditAnywhere, Transient, BlueprintReadWrite)
	FPrefabSignData mPrefabSignData;

protected:
	UPROPERTY(BlueprintReadOnly)
	TMap<FString, TObjectPtr<URichTextBlock>> mNameToTextWidget;
	UPROPERTY(BlueprintReadOnly)
	TMap<FString, TObjectPtr<UImage>> mNameToIconWidget;
};
