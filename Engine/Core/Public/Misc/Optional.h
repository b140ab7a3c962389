#pragma once

#include "Misc/AssertionMacros.h"
#include "Templates/TypeHash.h"
#include "Templates/Utility.h"

#include <new>

/** Type of NullOpt, which stands for an empty TOptional of any type. */
struct FNullOpt
{
	explicit constexpr FNullOpt(int) {}
};
inline constexpr FNullOpt NullOpt{0};

/** Value that may be missing. Reading a missing value is fatal. */
template <typename T>
class TOptional
{
public:
	using ElementType = T;

	TOptional() {}
	TOptional(FNullOpt) {}
	TOptional(const T& value) { Emplace(value); }
	TOptional(T&& value) { Emplace(static_cast<T&&>(value)); }
	template <typename... Args>
	explicit TOptional(EInPlace, Args&&... args)
	{
		Emplace(static_cast<Args&&>(args)...);
	}
	TOptional(const TOptional& other)
	{
		if (other.bIsSet)
		{
			Emplace(other.Value);
		}
	}
	TOptional(TOptional&& other)
	{
		if (other.bIsSet)
		{
			Emplace(static_cast<T&&>(other.Value));
		}
	}
	~TOptional() { Reset(); }

	TOptional& operator=(const TOptional& other)
	{
		if (this != &other)
		{
			if (other.bIsSet)
			{
				Emplace(other.Value);
			}
			else
			{
				Reset();
			}
		}
		return *this;
	}
	TOptional& operator=(TOptional&& other)
	{
		if (this != &other)
		{
			if (other.bIsSet)
			{
				Emplace(static_cast<T&&>(other.Value));
			}
			else
			{
				Reset();
			}
		}
		return *this;
	}
	TOptional& operator=(FNullOpt)
	{
		Reset();
		return *this;
	}

	/** The arguments must not refer to the old value. */
	template <typename... Args>
	T& Emplace(Args&&... args)
	{
		Reset();
		T* value = ::new (static_cast<void*>(&Value)) T(static_cast<Args&&>(args)...);
		bIsSet = true;
		return *value;
	}
	void Reset()
	{
		if (bIsSet)
		{
			bIsSet = false;
			Value.~T();
		}
	}

	bool IsSet() const { return bIsSet; }
	explicit operator bool() const { return bIsSet; }
	T& GetValue()
	{
		check(IsSet());
		return Value;
	}
	const T& GetValue() const
	{
		check(IsSet());
		return Value;
	}
	T* operator->() { return &GetValue(); }
	const T* operator->() const { return &GetValue(); }
	T& operator*() { return GetValue(); }
	const T& operator*() const { return GetValue(); }
	const T& Get(const T& fallback) const { return bIsSet ? Value : fallback; }

	friend bool operator==(const TOptional& a, const TOptional& b)
	{
		return a.bIsSet == b.bIsSet && (!a.bIsSet || a.Value == b.Value);
	}
	friend uint32 GetTypeHash(const TOptional& optional) { return optional.bIsSet ? GetTypeHash(optional.Value) : 0; }

private:
	union
	{
		T Value;
	};
	bool bIsSet = false;
};

template <typename T>
struct TIsTriviallyRelocatable<TOptional<T>> : TIsTriviallyRelocatable<T>
{
};
