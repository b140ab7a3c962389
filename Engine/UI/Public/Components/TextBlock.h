#pragma once

#include "Components/Widget.h"
#include "Styling/SlateTypes.h"
#include "TextBlock.generated.h"

class STextBlock;

/** A read-only text. */
UCLASS()
class ENGINE_API UTextBlock : public UWidget
{
	GENERATED_BODY()

public:
	UFUNCTION(BlueprintPure)
	FText GetText() const { return Text; }
	UFUNCTION(BlueprintCallable)
	virtual void SetText(FText InText);
	UFUNCTION(BlueprintCallable)
	void SetColorAndOpacity(FSlateColor InColorAndOpacity);

	void SynchronizeProperties() override;
	void ReleaseSlateResources(bool releaseChildren) override;

protected:
	TSharedRef<SWidget> RebuildWidget() override;

private:
	UPROPERTY(EditAnywhere)
	FText Text;
	UPROPERTY(EditAnywhere)
	FSlateColor ColorAndOpacity;
	UPROPERTY(EditAnywhere)
	FSlateFontInfo Font;
	TSharedPtr<STextBlock> MyTextBlock;
};
