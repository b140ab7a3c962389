#pragma once

#include "Templates/Atomic.h"
#include "Templates/Utility.h"

#include <new>

/** Who may use a queue at once. */
enum class EQueueMode : uint8
{
	/** Any number of threads put in, one takes out. */
	Mpsc,
	/** One thread puts in, one takes out. */
	Spsc,
	/** One thread at a time does anything. */
	SingleThreaded,
};

/**
 * First in, first out, without end and without locks. What one thread puts in keeps its order.
 *
 * Putting in costs a small allocation and, from many threads, one atomic exchange. Only the thread that takes out may look.
 */
template <typename T, EQueueMode Mode = EQueueMode::Spsc>
class TQueue
{
public:
	using FElementType = T;

	TQueue() = default;
	TQueue(const TQueue&) = delete;
	TQueue& operator=(const TQueue&) = delete;
	~TQueue()
	{
		Empty();
		DeleteNode(Taken);
	}

	void Enqueue(const T& item) { Link(new FItemNode(item)); }
	void Enqueue(T&& item) { Link(new FItemNode(static_cast<T&&>(item))); }

	/** False, with the item left as it is, when the queue is empty. */
	bool Dequeue(T& outItem)
	{
		FItemNode* const first = GetFirst();
		if (!first)
		{
			return false;
		}
		outItem = static_cast<T&&>(first->Item);
		Pop();
		return true;
	}
	/** The item whose turn it is, or null. */
	T* Peek() { return GetFirst() ? &GetFirst()->Item : nullptr; }
	const T* Peek() const { return const_cast<TQueue*>(this)->Peek(); }
	bool Peek(T& outItem) const
	{
		const T* const item = Peek();
		if (item)
		{
			outItem = *item;
		}
		return item != nullptr;
	}
	/** Drops the item whose turn it is; false when the queue is empty. */
	bool Pop()
	{
		FItemNode* const first = GetFirst();
		if (!first)
		{
			return false;
		}
		// The node stays as the anchor of the next one; the anchor before it goes.
		FNode* const anchor = Exchange(Taken, first);
		first->Item.~T();
		DeleteNode(anchor);
		return true;
	}
	bool IsEmpty() const { return !GetFirst(); }
	void Empty()
	{
		while (Pop())
		{
		}
	}

private:
	struct FNode
	{
		TAtomic<FNode*> Next = nullptr;
	};
	/** An item that has not been taken out yet, or the empty place of one that has. */
	struct FItemNode : FNode
	{
		template <typename Source>
		explicit FItemNode(Source&& item) : Item(static_cast<Source&&>(item))
		{
		}
		~FItemNode() {}

		union
		{
			T Item;
		};
	};

	void Link(FNode* node)
	{
		FNode* before;
		if constexpr (Mode == EQueueMode::Mpsc)
		{
			before = Last.Exchange(node, EMemoryOrder::AcquireRelease);
		}
		else
		{
			before = Last.Load(EMemoryOrder::Relaxed);
			Last.Store(node, EMemoryOrder::Relaxed);
		}
		before->Next.Store(node, EMemoryOrder::Release);
	}
	FItemNode* GetFirst() const { return static_cast<FItemNode*>(Taken->Next.Load(EMemoryOrder::Acquire)); }
	void DeleteNode(FNode* node)
	{
		if (node != &Anchor)
		{
			delete static_cast<FItemNode*>(node);
		}
	}

	FNode Anchor;
	/** Where the next item is linked. Apart from what the taker uses, so that the threads do not slow each other. */
	alignas(PLATFORM_CACHE_LINE_SIZE) TAtomic<FNode*> Last = &Anchor;
	/** The node before the item whose turn it is. */
	alignas(PLATFORM_CACHE_LINE_SIZE) FNode* Taken = &Anchor;
};
