#pragma once

/** Timer for work that a widget does in intervals, not in each frame: `if (Pause.IsOver(deltaTime, 0.2f))`. The first call returns true. */
class FPause
{
public:
	bool IsOver(float deltaTime, float length)
	{
		SecondsLeft -= deltaTime;
		const bool isOver = SecondsLeft <= 0.f;
		SecondsLeft = isOver ? length : SecondsLeft;
		return isOver;
	}

private:
	float SecondsLeft = 0.f;
};
