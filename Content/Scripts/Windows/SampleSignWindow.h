#pragma once

#include "Interface/QPPrefabSignInteract.h"
#include "SampleSignWindow.generated.h"

class AQPBuildableWidgetSign;

/** Writes on a sign: a line to write in, and a button for everything that the sign can show. */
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
	/** The one whose name is in the line. */
	UFUNCTION()
	void FindIcon();
	UFUNCTION()
	void NextIcon() { ChooseNextIcon(TEXT("Icon")); }
	UFUNCTION()
	void NextBackground() { ChooseNextIcon(TEXT("{BG}Background")); }
	UFUNCTION()
	void NextLayout();
	UFUNCTION()
	void NextColor();
	UFUNCTION()
	void NextGlow();
	UFUNCTION()
	void Close();

protected:
	/** Whoever writes does nothing else. */
	FReply NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;

private:
	/** What was written. The line is ready for the next. */
	FString TakeLine();
	void Write(const TCHAR* element);
	/** Those that players can choose for it, and none. */
	TArray<int32> GetIcons(const FString& element) const;
	void ChooseNextIcon(const TCHAR* element);
	FString TellOfSign() const;
};
