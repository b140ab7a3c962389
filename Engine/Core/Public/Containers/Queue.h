#pragma once

#include "Templates/Atomic.h"
#include "Templates/Utility.h"

#include <new>

/** Number of threads that may use a queue at the same time. */
enum class EQueueMode : uint8
{
	/** Any number of producer threads, one consumer thread. */
	Mpsc,
	/** One producer thread, one consumer thread. */
	Spsc,
	/** Only one thread at a time may use the queue. */
	SingleThreaded,
};

/**
 * Lock-free first-in, first-out queue of unlimited length. Items from the same thread keep their order.
 *
 * Only the consumer thread may call Peek and IsEmpty.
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

	/** Moves the first item to `outItem`. Returns false and leaves `outItem` unchanged if the queue is empty. */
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
	/** Returns null if the queue is empty. */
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
	/** Returns false if the queue is empty. */
	bool Pop()
	{
		FItemNode* const first = GetFirst();
		if (!first)
		{
			return false;
		}
		// Keeps the removed node, because its Next pointer leads to the following item. Deletes the node that was kept before.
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
	/** Node of a queued item. Pop destroys the item at once, but the node only at the next Pop. */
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
	/** Last node of the queue. Has its own cache line, so that producers do not slow down the consumer. */
	alignas(PLATFORM_CACHE_LINE_SIZE) TAtomic<FNode*> Last = &Anchor;
	/** Node before the first item. Used only by the consumer. */
	alignas(PLATFORM_CACHE_LINE_SIZE) FNode* Taken = &Anchor;
};
