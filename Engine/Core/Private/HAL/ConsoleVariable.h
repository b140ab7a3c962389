#pragma once

#include "HAL/IConsoleManager.h"

#include "Misc/CString.h"

/**
 * Part of a console variable that does not depend on the type of its value: name, help text, flags and listeners. The flags also contain
 * the last setter.
 */
class FConsoleVariableBase : public IConsoleVariable
{
public:
	FConsoleVariableBase(const TCHAR* name, const TCHAR* help, uint32 flags) : Name(name), Help(help), Flags(flags) {}

	const TCHAR* GetName() const override { return *Name; }
	const TCHAR* GetHelp() const override { return *Help; }
	EConsoleVariableFlags GetFlags() const override { return EConsoleVariableFlags(Flags.Load(EMemoryOrder::Relaxed)); }
	void SetOnChangedCallback(const FConsoleVariableDelegate& callback) override { OwnersCallback = callback; }
	FConsoleVariableMulticastDelegate& OnChangedDelegate() override { return OnChanged; }

	void Set(const TCHAR* value, EConsoleVariableFlags setBy) override;
	/** Restores the default value and clears the last setter, so that a setter with any priority can change the variable again. */
	void Reset();
	/** Removes the owner's callback and the pointer to its variable, because the owner may be destroyed afterwards. */
	virtual void ReleaseOwner() { OwnersCallback.Unbind(); }

protected:
	/** Both functions return true if the value has changed. */
	virtual bool SetFromText(const TCHAR* value) = 0;
	virtual bool SetToDefault() = 0;

private:
	void TellOfChange();

	const FString Name;
	const FString Help;
	TAtomic<uint32> Flags;
	FConsoleVariableDelegate OwnersCallback;
	FConsoleVariableMulticastDelegate OnChanged;
};

/** Conversions between text and the value types of console variables. */
namespace ConsoleValue
{
	inline bool FromText(const TCHAR* text, const bool&)
	{
		return FToBoolHelper::FromCStringWide(text);
	}
	inline int32 FromText(const TCHAR* text, const int32&)
	{
		return FCString::Atoi(text);
	}
	inline float FromText(const TCHAR* text, const float&)
	{
		return FCString::Atof(text);
	}
	inline FString FromText(const TCHAR* text, const FString&)
	{
		return text;
	}

	inline FString ToText(bool value)
	{
		return value ? TEXT("1") : TEXT("0");
	}
	inline FString ToText(int32 value)
	{
		return FString::FromInt(value);
	}
	inline FString ToText(float value)
	{
		return FString::Printf(TEXT("%g"), value);
	}
	inline FString ToText(const FString& value)
	{
		return value;
	}

	template <typename To, typename From>
	To Convert(const From& value)
	{
		if constexpr (std::is_arithmetic_v<From>)
		{
			return To(value);
		}
		else
		{
			return FromText(*value, To());
		}
	}

	inline bool IsSame(const FString& a, const FString& b)
	{
		return a.Equals(b, ESearchCase::CaseSensitive);
	}
	template <typename T>
	bool IsSame(T a, T b)
	{
		return a == b;
	}
}

/** Console variable of type T. Its value is stored in `*reference`, or in this object if `reference` is null. */
template <typename T>
class TConsoleVariable final : public FConsoleVariableBase
{
public:
	TConsoleVariable(const TCHAR* name, const T& value, T* reference, const TCHAR* help, uint32 flags)
		: FConsoleVariableBase(name, help, flags), Default(value), Data(value), Reference(reference)
	{
	}

	bool IsVariableBool() const override { return std::is_same_v<T, bool>; }
	bool IsVariableInt() const override { return std::is_same_v<T, int32>; }
	bool IsVariableFloat() const override { return std::is_same_v<T, float>; }
	bool IsVariableString() const override { return std::is_same_v<T, FString>; }

	bool GetBool() const override { return ConsoleValue::Convert<bool>(Get()); }
	int32 GetInt() const override { return ConsoleValue::Convert<int32>(Get()); }
	float GetFloat() const override { return ConsoleValue::Convert<float>(Get()); }
	FString GetString() const override { return ConsoleValue::ToText(Get()); }
	FString GetDefaultValue() const override { return ConsoleValue::ToText(Default); }

	TConsoleVariableData<bool>* AsVariableBool() override { return DataAs<bool>(); }
	TConsoleVariableData<int32>* AsVariableInt() override { return DataAs<int32>(); }
	TConsoleVariableData<float>* AsVariableFloat() override { return DataAs<float>(); }
	TConsoleVariableData<FString>* AsVariableString() override { return DataAs<FString>(); }

	void ReleaseOwner() override
	{
		if (Reference)
		{
			Data.SetValue(*Reference);
			Reference = nullptr;
		}
		FConsoleVariableBase::ReleaseOwner();
	}

protected:
	bool SetFromText(const TCHAR* value) override { return SetValue(ConsoleValue::FromText(value, Default)); }
	bool SetToDefault() override { return SetValue(Default); }

private:
	T Get() const
	{
		if (!Reference)
		{
			return Data.GetValueOnAnyThread();
		}
		T value;
		if constexpr (std::is_arithmetic_v<T>)
		{
			__atomic_load(Reference, &value, __ATOMIC_RELAXED);
		}
		else
		{
			value = *Reference;
		}
		return value;
	}

	bool SetValue(T value)
	{
		if (ConsoleValue::IsSame(Get(), value))
		{
			return false;
		}
		if (!Reference)
		{
			Data.SetValue(value);
		}
		else if constexpr (std::is_arithmetic_v<T>)
		{
			__atomic_store(Reference, &value, __ATOMIC_RELAXED);
		}
		else
		{
			*Reference = value;
		}
		return true;
	}

	template <typename U>
	TConsoleVariableData<U>* DataAs()
	{
		if constexpr (std::is_same_v<T, U>)
		{
			return Reference ? nullptr : &Data;
		}
		else
		{
			return nullptr;
		}
	}

	const T Default;
	TConsoleVariableData<T> Data;
	T* Reference;
};
