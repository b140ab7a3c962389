#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Misc/TVariant.h"
#include "Templates/SharedPointer.h"

class FJsonObject;

enum class EJson : uint8
{
	Null,
	String,
	Number,
	Boolean,
	Array,
	Object
};

/** JSON value of any type. The `TryGet...` functions return false and leave the output unchanged if the type differs. */
class ENGINE_API FJsonValue
{
public:
	using FArray = TArray<TSharedPtr<FJsonValue>>;

	EJson GetType() const { return EJson(Value.GetIndex()); }
	bool IsNull() const { return GetType() == EJson::Null; }
	bool TryGetString(FString& out) const { return TryGet(out); }
	bool TryGetNumber(double& out) const { return TryGet(out); }
	bool TryGetBool(bool& out) const { return TryGet(out); }
	/** Returns null if the value is not an array. */
	const FArray* GetArray() const { return Value.TryGet<FArray>(); }
	/** Returns null if the value is not an object. */
	TSharedPtr<FJsonObject> GetObject() const
	{
		const TSharedPtr<FJsonObject>* const object = Value.TryGet<TSharedPtr<FJsonObject>>();
		return object ? *object : nullptr;
	}

protected:
	struct FNull
	{
	};
	/** Possible types of the value. They have the same order as the enum EJson. */
	using FValue = TVariant<FNull, FString, double, bool, FArray, TSharedPtr<FJsonObject>>;

	explicit FJsonValue(FValue value) : Value(MoveTemp(value)) {}

private:
	template <typename T>
	bool TryGet(T& out) const
	{
		const T* const value = Value.TryGet<T>();
		if (value)
		{
			out = *value;
		}
		return value != nullptr;
	}

	FValue Value;
};

// Subclasses that create a value of a certain type, for example MakeShared<FJsonValueString>(text).

class FJsonValueNull : public FJsonValue
{
public:
	FJsonValueNull() : FJsonValue(FValue()) {}
};

class FJsonValueString : public FJsonValue
{
public:
	explicit FJsonValueString(FString value) : FJsonValue(FValue(TInPlaceType<FString>(), MoveTemp(value))) {}
};

class FJsonValueNumber : public FJsonValue
{
public:
	explicit FJsonValueNumber(double value) : FJsonValue(FValue(TInPlaceType<double>(), value)) {}
};

class FJsonValueBoolean : public FJsonValue
{
public:
	explicit FJsonValueBoolean(bool value) : FJsonValue(FValue(TInPlaceType<bool>(), value)) {}
};

class FJsonValueArray : public FJsonValue
{
public:
	explicit FJsonValueArray(FArray value) : FJsonValue(FValue(TInPlaceType<FArray>(), MoveTemp(value))) {}
};

class FJsonValueObject : public FJsonValue
{
public:
	explicit FJsonValueObject(TSharedPtr<FJsonObject> value)
		: FJsonValue(FValue(TInPlaceType<TSharedPtr<FJsonObject>>(), MoveTemp(value)))
	{
	}
};
