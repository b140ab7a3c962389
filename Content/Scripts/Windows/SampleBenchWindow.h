#pragma once

#include "SampleListWindow.h"
#include "SampleBenchWindow.generated.h"

/** Window of a workbench. The player crafts while the button is held down. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleBenchWindow : public USampleListWindow
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeTick(const FGeometry& geometry, float deltaTime) override;
	/** Returns true if holding the button has no effect, for example because there are no materials left. */
	bool IsIdle() const;

private:
	UFUNCTION()
	void Produce(float seconds);

	/** Time for which the button was held and that has not been used for crafting yet, in seconds of the world. */
	float HeldTime = 0.f;
};
