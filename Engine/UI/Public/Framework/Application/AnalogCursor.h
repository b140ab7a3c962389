#pragma once

#include "Framework/Application/IInputProcessor.h"
#include "Templates/SharedPointer.h"

namespace AnalogCursorMode
{
	enum Type : uint8
	{
		/** The stick accelerates the cursor. */
		Accelerated,
		/** The stick sets the speed of the cursor. */
		Direct
	};
}

/** Moves the mouse cursor with a gamepad's left stick, and clicks with the accept key. Active while registered with FSlateApplication. */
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
	/** In Slate units per second. */
	float MaxSpeed = 1500.f;
	/** In Slate units per second squared. */
	float Acceleration = 1000.f;
	/** Stick values below this are ignored. */
	float DeadZone = 0.1f;

private:
	FVector2D Stick = FVector2D::ZeroVector;
	FVector2D Speed = FVector2D::ZeroVector;
	AnalogCursorMode::Type Mode = AnalogCursorMode::Accelerated;
};
