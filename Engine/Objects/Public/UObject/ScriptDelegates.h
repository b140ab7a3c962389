#pragma once

// Delegates that content can bind, save and copy. They store an object and the name of one of its reflected functions.
// Declared by DECLARE_DYNAMIC_DELEGATE... and DECLARE_DYNAMIC_MULTICAST_DELEGATE... at the end of this file.

#include "Containers/Array.h"
#include "UObject/NameTypes.h"
#include "UObject/WeakObjectPtr.h"

#include <type_traits>

/** Delegate with a single binding. It does not keep the object alive. */
class ENGINE_API FScriptDelegate
{
public:
	void BindUFunction(UObject* object, FName functionName);
	void Unbind();
	void Clear() { Unbind(); }

	UObject* GetUObject() const { return Object.Get(); }
	/** Returns the object even while it is being destroyed, until it is freed. */
	UObject* GetUObjectEvenIfUnreachable() const { return Object.GetEvenIfUnreachable(); }
	FName GetFunctionName() const { return FunctionName; }

	/** Returns true if the object exists, is not being destroyed, and has a function with this name. */
	bool IsBound() const;
	/** Returns true if the object no longer exists or no function is set. An object that is being destroyed still exists. */
	bool IsCompactable() const { return FunctionName.IsNone() || !Object.Get(true); }
	bool IsBoundToObject(const UObject* object) const { return object && GetUObjectEvenIfUnreachable() == object; }

	/** Calls the function. `parameters` has the same form as for UObject::ProcessEvent. Fatal if the function cannot be called. */
	void ProcessDelegate(void* parameters) const;

	friend ENGINE_API FArchive& operator<<(FArchive& ar, FScriptDelegate& delegate);
	bool operator==(const FScriptDelegate& other) const { return FunctionName == other.FunctionName && Object == other.Object; }

private:
	friend class FObjectCopier;
	FWeakObjectPtr Object;
	FName FunctionName;
};

/** Delegate with any number of bindings. They are called in the order in which they were added. */
class ENGINE_API FMulticastScriptDelegate
{
public:
	/** Adds a listener, even if it is already in the list. Also removes listeners whose object no longer exists. */
	void Add(const FScriptDelegate& listener);
	void AddUnique(const FScriptDelegate& listener);
	/** Removes the first matching listener. The last listener takes its place, so the order of calls changes. */
	void Remove(const FScriptDelegate& listener);
	void Remove(const UObject* object, FName functionName);
	void RemoveAll(const UObject* object);
	void Clear() { Listeners.Empty(); }

	bool Contains(const FScriptDelegate& listener) const;
	bool Contains(const UObject* object, FName functionName) const;
	/** Returns true if at least one listener can be called. */
	bool IsBound() const;

	/** Calls all listeners. Listeners that are added or removed meanwhile only matter for the next call. */
	void ProcessMulticastDelegate(void* parameters) const;

	friend ENGINE_API FArchive& operator<<(FArchive& ar, FMulticastScriptDelegate& delegate);
	bool operator==(const FMulticastScriptDelegate& other) const { return Listeners == other.Listeners; }

private:
	friend class FMulticastDelegateProperty;
	friend class FObjectCopier;
	void Compact();

	TArray<FScriptDelegate> Listeners;
};

/**
 * Returns the function name at the end of a member pointer, for example "OnFinished" for "&AQPBuildable::OnFinished". The "&" may be
 * missing.
 */
ENGINE_API FName GetBoundFunctionName(const TCHAR* memberPointer);

/** Block of parameters for UFunction::Invoke. It has the same memory layout as a struct whose members are the parameters. */
template <typename... Types>
class TParameterBlock
{
public:
	template <typename... Values>
	explicit TParameterBlock(Values&&... values)
	{
		int32 index = 0;
		(new (Memory + Offsets[index++]) Types(static_cast<Values&&>(values)), ...);
	}
	~TParameterBlock()
	{
		int32 index = 0;
		(reinterpret_cast<Types*>(Memory + Offsets[index++])->~Types(), ...);
	}
	TParameterBlock(const TParameterBlock&) = delete;
	TParameterBlock& operator=(const TParameterBlock&) = delete;

	void* GetMemory() { return Memory; }
	template <typename T>
	T& Last()
	{
		return *reinterpret_cast<T*>(Memory + Offsets[sizeof...(Types) - 1]);
	}

private:
	struct FOffsets
	{
		int32 Of[sizeof...(Types) + 1] = {};
		constexpr FOffsets()
		{
			int32 index = 0;
			int32 end = 0;
			((end = (end + alignof(Types) - 1) & -int32(alignof(Types)), Of[index++] = end, end += sizeof(Types)), ...);
			Of[index] = end;
		}
		constexpr int32 operator[](int32 index) const { return Of[index]; }
	};
	static constexpr FOffsets Offsets{};

	alignas(16) uint8 Memory[Offsets[sizeof...(Types)] + 1];
};

/** Creates bindings for typed delegates. Compiles only if the member function has the same parameters and result as the delegate. */
template <typename Result, typename... Parameters>
struct TScriptBinder
{
	template <typename Class>
	static FScriptDelegate Bind(std::type_identity_t<Class>* object, Result (Class::*)(Parameters...), FName name)
	{
		FScriptDelegate binding;
		binding.BindUFunction(object, name);
		return binding;
	}
	template <typename Class>
	static FScriptDelegate Bind(std::type_identity_t<Class>* object, Result (Class::*)(Parameters...) const, FName name)
	{
		FScriptDelegate binding;
		binding.BindUFunction(object, name);
		return binding;
	}
};

template <typename Signature>
class TScriptDelegate;

/** Typed delegate with a single binding. */
template <typename Result, typename... Parameters>
class TScriptDelegate<Result(Parameters...)> : public FScriptDelegate
{
public:
	Result Execute(Parameters... parameters) const
	{
		if constexpr (std::is_void_v<Result>)
		{
			TParameterBlock<std::decay_t<Parameters>...> block(static_cast<Parameters&&>(parameters)...);
			ProcessDelegate(block.GetMemory());
		}
		else
		{
			TParameterBlock<std::decay_t<Parameters>..., Result> block(static_cast<Parameters&&>(parameters)..., Result());
			ProcessDelegate(block.GetMemory());
			return static_cast<Result&&>(block.template Last<Result>());
		}
	}

	bool ExecuteIfBound(Parameters... parameters) const
	{
		const bool bound = IsBound();
		if (bound)
		{
			Execute(static_cast<Parameters&&>(parameters)...);
		}
		return bound;
	}

	template <typename Object, typename Member>
	void BindMember(Object&& object, Member member, FName name)
	{
		FScriptDelegate::operator=(TScriptBinder<Result, Parameters...>::Bind(object, member, name));
	}
};

/** Typed delegate with any number of bindings. */
template <typename... Parameters>
class TMulticastScriptDelegate : public FMulticastScriptDelegate
{
	using FBinder = TScriptBinder<void, Parameters...>;

public:
	void Broadcast(Parameters... parameters) const
	{
		if (IsBound())
		{
			TParameterBlock<std::decay_t<Parameters>...> block(static_cast<Parameters&&>(parameters)...);
			ProcessMulticastDelegate(block.GetMemory());
		}
	}

	template <typename Object, typename Member>
	void AddMember(Object&& object, Member member, FName name)
	{
		Add(FBinder::Bind(object, member, name));
	}
	template <typename Object, typename Member>
	void AddUniqueMember(Object&& object, Member member, FName name)
	{
		AddUnique(FBinder::Bind(object, member, name));
	}
	template <typename Object, typename Member>
	void RemoveMember(Object&& object, Member member, FName name)
	{
		Remove(FBinder::Bind(object, member, name));
	}
};

// Functions are passed to these macros as member pointers: `OnDone.AddDynamic(this, &AQPBuildable::HandleDone)`.
#define BindDynamic(object, function) BindMember(object, function, GetBoundFunctionName(TEXT(#function)))
#define AddDynamic(object, function) AddMember(object, function, GetBoundFunctionName(TEXT(#function)))
#define AddUniqueDynamic(object, function) AddUniqueMember(object, function, GetBoundFunctionName(TEXT(#function)))
#define RemoveDynamic(object, function) RemoveMember(object, function, GetBoundFunctionName(TEXT(#function)))

// Declarations of delegate types, outside classes. Each parameter takes a type and a name. Only the header tool uses the names.
// clang-format off
#define DECLARE_DYNAMIC_DELEGATE(Name) class Name : public TScriptDelegate<void()> {};
#define DECLARE_DYNAMIC_DELEGATE_OneParam(Name, T1, P1) class Name : public TScriptDelegate<void(T1)> {};
#define DECLARE_DYNAMIC_DELEGATE_TwoParams(Name, T1, P1, T2, P2) class Name : public TScriptDelegate<void(T1, T2)> {};
#define DECLARE_DYNAMIC_DELEGATE_ThreeParams(Name, T1, P1, T2, P2, T3, P3) class Name : public TScriptDelegate<void(T1, T2, T3)> {};

#define DECLARE_DYNAMIC_DELEGATE_RetVal(Result, Name) class Name : public TScriptDelegate<Result()> {};
#define DECLARE_DYNAMIC_DELEGATE_RetVal_OneParam(Result, Name, T1, P1) class Name : public TScriptDelegate<Result(T1)> {};
#define DECLARE_DYNAMIC_DELEGATE_RetVal_TwoParams(Result, Name, T1, P1, T2, P2) class Name : public TScriptDelegate<Result(T1, T2)> {};
#define DECLARE_DYNAMIC_DELEGATE_RetVal_ThreeParams(Result, Name, T1, P1, T2, P2, T3, P3) class Name : public TScriptDelegate<Result(T1, T2, T3)> {};
#define DECLARE_DYNAMIC_DELEGATE_RetVal_FourParams(Result, Name, T1, P1, T2, P2, T3, P3, T4, P4) class Name : public TScriptDelegate<Result(T1, T2, T3, T4)> {};
#define DECLARE_DYNAMIC_DELEGATE_RetVal_FiveParams(Result, Name, T1, P1, T2, P2, T3, P3, T4, P4, T5, P5) class Name : public TScriptDelegate<Result(T1, T2, T3, T4, T5)> {};

#define DECLARE_DYNAMIC_MULTICAST_DELEGATE(Name) class Name : public TMulticastScriptDelegate<> {};
#define DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(Name, T1, P1) class Name : public TMulticastScriptDelegate<T1> {};
#define DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(Name, T1, P1, T2, P2) class Name : public TMulticastScriptDelegate<T1, T2> {};
#define DECLARE_DYNAMIC_MULTICAST_DELEGATE_ThreeParams(Name, T1, P1, T2, P2, T3, P3) class Name : public TMulticastScriptDelegate<T1, T2, T3> {};
#define DECLARE_DYNAMIC_MULTICAST_DELEGATE_FourParams(Name, T1, P1, T2, P2, T3, P3, T4, P4) class Name : public TMulticastScriptDelegate<T1, T2, T3, T4> {};
#define DECLARE_DYNAMIC_MULTICAST_DELEGATE_FiveParams(Name, T1, P1, T2, P2, T3, P3, T4, P4, T5, P5) class Name : public TMulticastScriptDelegate<T1, T2, T3, T4, T5> {};
#define DECLARE_DYNAMIC_MULTICAST_DELEGATE_SixParams(Name, T1, P1, T2, P2, T3, P3, T4, P4, T5, P5, T6, P6) class Name : public TMulticastScriptDelegate<T1, T2, T3, T4, T5, T6> {};
#define DECLARE_DYNAMIC_MULTICAST_DELEGATE_SevenParams(Name, T1, P1, T2, P2, T3, P3, T4, P4, T5, P5, T6, P6, T7, P7) class Name : public TMulticastScriptDelegate<T1, T2, T3, T4, T5, T6, T7> {};
#define DECLARE_DYNAMIC_MULTICAST_DELEGATE_EightParams(Name, T1, P1, T2, P2, T3, P3, T4, P4, T5, P5, T6, P6, T7, P7, T8, P8) class Name : public TMulticastScriptDelegate<T1, T2, T3, T4, T5, T6, T7, T8> {};
#define DECLARE_DYNAMIC_MULTICAST_DELEGATE_NineParams(Name, T1, P1, T2, P2, T3, P3, T4, P4, T5, P5, T6, P6, T7, P7, T8, P8, T9, P9) class Name : public TMulticastScriptDelegate<T1, T2, T3, T4, T5, T6, T7, T8, T9> {};
// clang-format on
