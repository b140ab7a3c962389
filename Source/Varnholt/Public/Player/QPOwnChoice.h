#pragma once

#include "Misc/Optional.h"

/**
 * A replicated value that the player's computer changes immediately, without waiting for the server.
 *
 * With a high latency, the first answers of the server are older than the player's last choice. For example, a player who scrolls quickly
 * through the hotbars would be thrown back to an earlier one. Therefore the server's answers are not applied for a while after each choice.
 * When this time is over, the last answer is applied.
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
	 * Called when the server has changed `value`. If the player has just chosen another value, restores that, and keeps the server's value
	 * in Answer.
	 */
	void Hear(ValueType& value)
	{
		if (Choice)
		{
			Answer = value;
			value = *Choice;
		}
	}
	/** Ends the player's own choice. If the server has sent another value meanwhile, copies it to `value` and returns true. */
	bool Settle(ValueType& value)
	{
		Choice.Reset();
		const TOptional<ValueType> answer = Exchange(Answer, {});
		if (!answer || *answer == value)
		{
			return false;
		}
		value = *answer;
		return true;
	}

private:
	TOptional<ValueType> Choice;
	TOptional<ValueType> Answer;
};
