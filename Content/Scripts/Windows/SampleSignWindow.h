#pragma once

#include "Decor/Signs/QPPrefabSignInteract.h"
#include "SampleSignWindow.generated.h"

class AQPBuildableWidgetSign;

/** Writes on a sign: a line to write in, a button for each text, and a choice for everything else that the sign can show. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleSignWindow : public UQPPrefabSignInteract
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeTick(const FGeometry& geometry, float deltaTime) override;

	AQPBuildableWidgetSign* GetSign() const;

	// The buttons.

	UFUNCTION()
	void WriteTitle() { Write(TEXT("Title")); }
	UFUNCTION()
	void WriteText() { Write(TEXT("Text")); }
	UFUNCTION()
	void Close();

protected:
	/** Whoever writes does nothing else. */
	FReply NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;

private:
	/** What was written. The line is ready for the next. */
	FString TakeLine();
	void Write(const TCHAR* element);
	/** Everything that can be chosen. */
	void OfferChoices();
	/** What is chosen by now, by whomever. */
	void ShowChoices(const FPrefabSignData& data) const;
	FString TellOfSign(const FPrefabSignData& data) const;

	TArray<TSoftClassPtr<UQPSignPrefabWidget>> Layouts;
};
