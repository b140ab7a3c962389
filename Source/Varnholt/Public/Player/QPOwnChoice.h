#pragma once

#include "Misc/Optional.h"

/**
 * A replicated value that the player changes at once at their own machine, before the server has heard of it.
 *
 * On a slow line the server's first answers tell of choices that the player has left behind: who scrolls through the hotbars would be
 * thrown back to the first of them. So for a while after a choice they only wait here, and the last one counts then.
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
	/** A value has arrived in the place of the choice. Also for equal ones. */
	void Hear(ValueType& value)
	{
		if (Choice)
		{
			Answer = value;
			value = *Choice;
		}
	}
	/** The while is over. True when the value is another one now, or may be. */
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
