#pragma once

#include "Templates/Casts.h"
#include "UObject/Class.h"
#include "UObject/Package.h"
#include "UObject/WeakObjectPtrTemplates.h"

/** Owns a default-initialised block of memory laid out by a struct, or by the parameters of a function. */
class ENGINE_API FStructOnScope
{
public:
	FStructOnScope() = default;
	explicit FStructOnScope(const UStruct* type);
	/** Looks at memory that somebody else owns. */
	FStructOnScope(const UStruct* type, uint8* memory);
	FStructOnScope(FStructOnScope&& other);
	FStructOnScope& operator=(FStructOnScope&& other);
	FStructOnScope(const FStructOnScope&) = delete;
	FStructOnScope& operator=(const FStructOnScope&) = delete;
	virtual ~FStructOnScope();

	/** Null without a type, or once the type is gone. */
	const UStruct* GetStruct() const { return Struct.Get(); }
	uint8* GetStructMemory() { return Memory; }
	const uint8* GetStructMemory() const { return Memory; }
	bool IsValid() const { return Memory && Struct.IsValid(); }

	UPackage* GetPackage() const { return Package.Get(); }

	/** Destroys the value and lets go of the type. */
	virtual void Destroy();
	void Initialize(const UStruct* type);

protected:
	TWeakObjectPtr<const UStruct> Struct;
	TWeakObjectPtr<UPackage> Package;
	uint8* Memory = nullptr;
	bool bOwnsMemory = false;
};

/** What TStructOnScope does without knowing its base type. */
class ENGINE_API FStructValue
{
public:
	FStructValue() = default;
	FStructValue(const FStructValue& other) { *this = other; }
	FStructValue(FStructValue&& other) { *this = static_cast<FStructValue&&>(other); }
	FStructValue& operator=(const FStructValue& other);
	FStructValue& operator=(FStructValue&& other);
	~FStructValue() { Reset(); }

	/** Null while empty. */
	const UScriptStruct* GetStruct() const { return Struct; }
	void* GetMemory() const { return Memory; }
	bool IsValid() const { return Memory != nullptr; }
	void Reset();
	/** A default-initialised value of that type, or a copy of the one given. */
	void Initialize(const UScriptStruct* type, const void* source = nullptr);

	/** The value if it is of that type or below it; else null, or fatal when checked. */
	void* CastTo(const UScriptStruct* type) const;
	void* CastToChecked(const UScriptStruct* type) const;

private:
	const UScriptStruct* Struct = nullptr;
	void* Memory = nullptr;
};

/** Owns one value of a struct type that derives from Base. Copies copy the value; moves hand it over. */
template <typename Base>
class TStructOnScope
{
public:
	TStructOnScope() = default;
	template <typename T>
	requires std::is_base_of_v<Base, std::remove_cvref_t<T>>
	explicit TStructOnScope(const T& source) { Value.Initialize(StaticStruct<std::remove_cvref_t<T>>(), &source); }

	bool IsValid() const { return Value.IsValid(); }
	explicit operator bool() const { return IsValid(); }
	const UScriptStruct* GetStruct() const { return Value.GetStruct(); }
	uint8* GetStructMemory() const { return static_cast<uint8*>(Value.GetMemory()); }
	void Reset() { Value.Reset(); }

	/** A new value of a derived type known here, or named by its description. */
	template <typename T>
	T& InitializeAs(const T& source = T())
	{
		static_assert(std::is_base_of_v<Base, T>);
		Value.Initialize(StaticStruct<T>(), &source);
		return *static_cast<T*>(Value.GetMemory());
	}
	void InitializeFromStruct(const UScriptStruct* type, const void* source = nullptr)
	{
		check(type && type->IsChildOf(StaticStruct<Base>()));
		Value.Initialize(type, source);
	}

	Base* Get() const { return static_cast<Base*>(Value.GetMemory()); }
	Base* operator->() const { return Get(); }
	Base& operator*() const { return *Get(); }

	/** Null when the value is of another type. */
	template <typename T>
	T* Cast() const
	{
		return static_cast<T*>(Value.CastTo(StaticStruct<T>()));
	}
	/** "Cast of nullptr to %s failed" or "Cast of %s to %s failed" when it is. */
	template <typename T>
	T* CastChecked() const
	{
		return static_cast<T*>(Value.CastToChecked(StaticStruct<T>()));
	}

private:
	FStructValue Value;
};
