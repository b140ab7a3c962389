#pragma once

#include "Misc/Optional.h"

/**
 * A replicated value that the player's own machine changes at once, without waiting for the server.
 *
 * With a high latency, the first answers of the server are older than the player's last choice. A player who scrolls through the hotbars
 * would be thrown back to the first of them. So answers are held back for a while after each choice, and then the last one is applied.
 */
template <typename ValueType>
class TQPOwnChoice
{
public:
	void Make(const ValueType& choice)
	{
		Choice = choice;
		Answer.Reset();
	}
	/**
	 * Called when a replicated value has arrived. While a choice is pending, stores the new value and restores the choice. Also has to be
	 * called if the value has not changed.
	 */
	void Hear(ValueType& value)
	{
		if (Choice)
		{
			Answer = value;
			value = *Choice;
		}
	}
	/** Ends the waiting time and applies the last answer. Returns true if there was one. */
	bool Settle(ValueType& value)
	{
		Choice.Reset();
		if (Answer)
		{
			value = *Answer;
		}
		return Exchange(Answer, {}).IsSet();
	}

private:
	TOptional<ValueType> Choice;
	TOptional<ValueType> Answer;
};
