#pragma once

#include "Framework/Application/IInputProcessor.h"
#include "Templates/SharedPointer.h"

namespace AnalogCursorMode
{
	enum Type : uint8
	{
		/** The stick pushes the cursor, which gets faster. */
		Accelerated,
		/** The stick says how fast it is. */
		Direct
	};
}

/** Moves the mouse cursor by a gamepad's left stick, and clicks with the key that means "yes". Works while it is registered. */
class ENGINE_API FAnalogCursor : public IInputProcessor, public TSharedFromThis<FAnalogCursor>
{
public:
	void SetMode(AnalogCursorMode::Type mode) { Mode = mode; }
	AnalogCursorMode::Type GetMode() const { return Mode; }

	void Tick(const float deltaTime, FSlateApplication& application) override;
	bool HandleKeyDownEvent(FSlateApplication& application, const FKeyEvent& event) override;
	bool HandleKeyUpEvent(FSlateApplication& application, const FKeyEvent& event) override;
	bool HandleAnalogInputEvent(FSlateApplication& application, const FAnalogInputEvent& event) override;
	const TCHAR* GetDebugName() const override { return TEXT("AnalogCursor"); }

protected:
	/** Slate units a second, and each second. */
	float MaxSpeed = 1500.f;
	float Acceleration = 1000.f;
	/** The stick counts from here on. */
	float DeadZone = 0.1f;

private:
	FVector2D Stick = FVector2D::ZeroVector;
	FVector2D Speed = FVector2D::ZeroVector;
	AnalogCursorMode::Type Mode = AnalogCursorMode::Accelerated;
};
