#pragma once

/** For what a widget does every so often, and not in each frame: `if (Pause.IsOver(deltaTime, 0.2f))`. The first time is at once. */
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
