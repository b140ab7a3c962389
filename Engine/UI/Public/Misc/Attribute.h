#pragma once

#include "Delegates/Delegate.h"

/** Either a fixed value, or a function that is called each time the value is read. */
template <typename T>
class TAttribute
{
public:
	using FGetter = TDelegate<T()>;

	TAttribute() = default;
	template <typename Other>
	requires std::is_convertible_v<Other, T> TAttribute(const Other& value) : Value(value), bIsSet(true) {}

	static TAttribute Create(FGetter getter)
	{
		TAttribute attribute;
		attribute.Getter = MoveTemp(getter);
		attribute.bIsSet = true;
		return attribute;
	}
	template <typename Lambda>
	static TAttribute CreateLambda(Lambda&& lambda)
	{
		return Create(FGetter::CreateLambda(static_cast<Lambda&&>(lambda)));
	}

	/** Returns the value. If the bound getter can no longer be called, returns its last result. */
	const T& Get() const
	{
		if (Getter.IsBound())
		{
			Value = Getter.Execute();
		}
		return Value;
	}
	const T& Get(const T& byDefault) const { return bIsSet ? Get() : byDefault; }
	bool IsSet() const { return bIsSet; }
	bool IsBound() const { return Getter.IsBound(); }

private:
	mutable T Value{};
	FGetter Getter;
	bool bIsSet = false;
};
