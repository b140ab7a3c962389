#pragma once

#include "Containers/Array.h"

/** Array that allocates each element separately, so that elements never move. */
template <typename T>
class TIndirectArray
{
public:
	TIndirectArray() = default;
	TIndirectArray(const TIndirectArray&) = delete;
	TIndirectArray& operator=(const TIndirectArray&) = delete;
	~TIndirectArray() { Empty(); }

	int32 Num() const { return Elements.Num(); }
	T& operator[](int32 index) { return *Elements[index]; }
	const T& operator[](int32 index) const { return *Elements[index]; }

	/** Takes ownership of the element. */
	int32 Add(T* element) { return Elements.Add(element); }
	void RemoveAt(int32 index)
	{
		delete Elements[index];
		Elements.RemoveAt(index);
	}
	void Empty()
	{
		while (Num() > 0)
		{
			RemoveAt(Num() - 1);
		}
	}

	template <typename Element>
	struct TIterator
	{
		T* const* At;
		Element& operator*() const { return **At; }
		void operator++() { ++At; }
		bool operator!=(const TIterator& other) const { return At != other.At; }
	};
	TIterator<T> begin() { return {Elements.GetData()}; }
	TIterator<T> end() { return {Elements.GetData() + Num()}; }
	TIterator<const T> begin() const { return {Elements.GetData()}; }
	TIterator<const T> end() const { return {Elements.GetData() + Num()}; }

private:
	TArray<T*> Elements;
};
