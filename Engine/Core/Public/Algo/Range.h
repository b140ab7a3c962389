#pragma once

#include "Templates/Utility.h"

#include <initializer_list>

// Access to the elements of any range that the algorithms accept: arrays, views, plain arrays and initializer lists.

template <typename T>
concept CHasData = requires(T& container)
{
	container.GetData();
	container.Num();
};

template <CHasData T>
constexpr auto GetData(T&& container)
{
	return container.GetData();
}
template <typename T, SIZE_T Count>
constexpr T* GetData(T (&array)[Count])
{
	return array;
}
template <typename T>
constexpr const T* GetData(std::initializer_list<T> list)
{
	return list.begin();
}

template <CHasData T>
constexpr auto GetNum(T&& container)
{
	return container.Num();
}
template <typename T, SIZE_T Count>
constexpr int32 GetNum(T (&)[Count])
{
	return int32(Count);
}
template <typename T>
constexpr int32 GetNum(std::initializer_list<T> list)
{
	return int32(list.size());
}
