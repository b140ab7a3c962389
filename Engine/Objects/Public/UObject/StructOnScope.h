#pragma once

#include "Templates/Casts.h"
#include "UObject/Class.h"
#include "UObject/Package.h"
#include "UObject/WeakObjectPtrTemplates.h"

/** Owns a default-constructed block of memory with the layout of a struct, or of the parameters of a function. */
class ENGINE_API FStructOnScope
{
public:
	FStructOnScope() = default;
	explicit FStructOnScope(const UStruct* type);
	/** Refers to memory that the caller owns. */
	FStructOnScope(const UStruct* type, uint8* memory);
	FStructOnScope(FStructOnScope&& other);
	FStructOnScope& operator=(FStructOnScope&& other);
	FStructOnScope(const FStructOnScope&) = delete;
	FStructOnScope& operator=(const FStructOnScope&) = delete;
	virtual ~FStructOnScope();

	/** Returns null if there is no type, or if the type no longer exists. */
	const UStruct* GetStruct() const { return Struct.Get(); }
	uint8* GetStructMemory() { return Memory; }
	const uint8* GetStructMemory() const { return Memory; }
	bool IsValid() const { return Memory && Struct.IsValid(); }

	UPackage* GetPackage() const { return Package.Get(); }

	/** Destroys the value and resets the type. */
	virtual void Destroy();
	void Initialize(const UStruct* type);

protected:
	TWeakObjectPtr<const UStruct> Struct;
	TWeakObjectPtr<UPackage> Package;
	uint8* Memory = nullptr;
	bool bOwnsMemory = false;
};

/** Part of TStructOnScope that does not depend on the base type. */
class ENGINE_API FStructValue
{
public:
	FStructValue() = default;
	FStructValue(const FStructValue& other) { *this = other; }
	FStructValue(FStructValue&& other) { *this = static_cast<FStructValue&&>(other); }
	FStructValue& operator=(const FStructValue& other);
	FStructValue& operator=(FStructValue&& other);
	~FStructValue() { Reset(); }

	/** Returns null if there is no value. */
	const UScriptStruct* GetStruct() const { return Struct; }
	void* GetMemory() const { return Memory; }
	bool IsValid() const { return Memory != nullptr; }
	void Reset();
	/** Creates a default value of this type, or a copy of `source`. */
	void Initialize(const UScriptStruct* type, const void* source = nullptr);

	/** Return the value if it is of this type or derives from it. Otherwise CastTo returns null, and CastToChecked is fatal. */
	void* CastTo(const UScriptStruct* type) const;
	void* CastToChecked(const UScriptStruct* type) const;

private:
	const UScriptStruct* Struct = nullptr;
	void* Memory = nullptr;
};

/** Owns one value of a struct type that derives from Base. Copies copy the value, moves transfer it. */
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

	/** Create a value of a derived type, which is given as a template argument or by its description. */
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

	/** Returns null if the value is of another type. */
	template <typename T>
	T* Cast() const
	{
		return static_cast<T*>(Value.CastTo(StaticStruct<T>()));
	}
	/** Fatal if the value is of another type: "Cast of nullptr to %s failed" or "Cast of %s to %s failed". */
	template <typename T>
	T* CastChecked() const
	{
		return static_cast<T*>(Value.CastToChecked(StaticStruct<T>()));
	}

private:
	FStructValue Value;
};
