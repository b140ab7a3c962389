#pragma once

#include "Misc/AssertionMacros.h"
#include "Templates/Invoke.h"

#include <new>

/** Constructor argument that selects the type of a variant's first value. The constructor arguments of this value follow. */
template <typename T>
struct TInPlaceType
{
};

/** Value of one of several types. Initially a default-constructed value of the first type. */
template <typename... Types>
class TVariant
{
	template <uint32 Index, typename First, typename... Rest>
	struct TTypeAt : TTypeAt<Index - 1, Rest...>
	{
	};
	template <typename First, typename... Rest>
	struct TTypeAt<0, First, Rest...>
	{
		using Type = First;
	};
	template <uint32 Index>
	using TType = typename TTypeAt<Index, Types...>::Type;

public:
	TVariant() { Make<TType<0>>(); }
	template <typename T, typename... Args>
	explicit TVariant(TInPlaceType<T>, Args&&... args)
	{
		Make<T>(static_cast<Args&&>(args)...);
	}
	TVariant(const TVariant& other)
	{
		other.Visit([this]<typename T>(const T& value) { this->template Make<T>(value); });
	}
	TVariant(TVariant&& other)
	{
		other.Visit([this]<typename T>(T& value) { this->template Make<T>(static_cast<T&&>(value)); });
	}
	~TVariant() { End(); }
	TVariant& operator=(const TVariant& other) { return *this = TVariant(other); }
	TVariant& operator=(TVariant&& other)
	{
		if (this != &other)
		{
			End();
			other.Visit([this]<typename T>(T& value) { this->template Make<T>(static_cast<T&&>(value)); });
		}
		return *this;
	}

	template <typename T>
	bool IsType() const
	{
		return TypeIndex == IndexOfType<T>();
	}
	/** Fatal if the variant contains a value of another type. */
	template <typename T>
	T& Get()
	{
		check(IsType<T>());
		return As<T>();
	}
	template <typename T>
	const T& Get() const
	{
		return const_cast<TVariant*>(this)->template Get<T>();
	}
	template <typename T>
	T* TryGet()
	{
		return IsType<T>() ? &As<T>() : nullptr;
	}
	template <typename T>
	const T* TryGet() const
	{
		return const_cast<TVariant*>(this)->template TryGet<T>();
	}
	template <typename T>
	void Set(TIdentity_T<T> value)
	{
		End();
		Make<T>(static_cast<T&&>(value));
	}
	template <typename T, typename... Args>
	void Emplace(Args&&... args)
	{
		Set<T>(T(static_cast<Args&&>(args)...));
	}

	SIZE_T GetIndex() const { return TypeIndex; }
	template <typename T>
	static constexpr uint8 IndexOfType()
	{
		static_assert((std::is_same_v<T, Types> || ...), "the variant does not have this type");
		uint8 index = 0;
		(void)((std::is_same_v<T, Types> || (++index, false)) || ...);
		return index;
	}

	/** Calls the function with the value, and returns the result. The function has to accept all types of the variant. */
	template <typename Function>
	decltype(auto) Visit(Function&& function)
	{
		return VisitFrom<0>(function);
	}
	template <typename Function>
	decltype(auto) Visit(Function&& function) const
	{
		return const_cast<TVariant*>(this)->template VisitFrom<0>(
			[&function]<typename T>(T& value) -> decltype(auto) { return function(static_cast<const T&>(value)); });
	}

private:
	template <typename T>
	T& As()
	{
		return *reinterpret_cast<T*>(Storage);
	}
	template <uint32 Index, typename Function>
	decltype(auto) VisitFrom(Function&& function)
	{
		if constexpr (Index + 1 < sizeof...(Types))
		{
			if (TypeIndex != Index)
			{
				return VisitFrom<Index + 1>(function);
			}
		}
		return function(As<TType<Index>>());
	}

	template <typename T, typename... Args>
	void Make(Args&&... args)
	{
		::new (static_cast<void*>(Storage)) T(static_cast<Args&&>(args)...);
		TypeIndex = IndexOfType<T>();
	}
	void End()
	{
		Visit([]<typename T>(T& value) { value.~T(); });
	}
	static constexpr SIZE_T GetSize()
	{
		SIZE_T size = 0;
		((size = sizeof(Types) > size ? sizeof(Types) : size), ...);
		return size;
	}

	alignas(Types...) uint8 Storage[GetSize()];
	uint8 TypeIndex;
};

template <typename Function, typename... Types>
decltype(auto) Visit(Function&& function, TVariant<Types...>& variant)
{
	return variant.Visit(function);
}
template <typename Function, typename... Types>
decltype(auto) Visit(Function&& function, const TVariant<Types...>& variant)
{
	return variant.Visit(function);
}
