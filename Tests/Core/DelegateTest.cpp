#include "Delegates/Delegate.h"

#include "Containers/String.h"
#include "FatalError.h"
#include "Templates/UniquePtr.h"

DECLARE_DELEGATE_RetVal_OneParam(int32, FAnswer, int32);
DECLARE_MULTICAST_DELEGATE_TwoParams(FOnChange, int32, bool&);

namespace
{
	struct FListener : TSharedFromThis<FListener>
	{
		int32 Multiply(int32 value, int32 factor) const { return value * factor; }
		void Note(int32 value, bool&) { Notes.Add(value); }

		TArray<int32> Notes;
	};
}

TEST(Delegate, DoesNotCallADestroyedListener)
{
	FAnswer answer;
	EXPECT_FALSE(answer.IsBound());
	EXPECT_FATAL(answer.Execute(1), "IsBound()");

	// Arguments that were passed when binding come after the arguments of the call.
	TSharedPtr<FListener> listener = MakeShared<FListener>();
	answer.BindSP(listener.ToSharedRef(), &FListener::Multiply, 3);
	const FAnswer copy = answer;
	EXPECT_EQ(answer.Execute(5), 15);
	answer.BindLambda([](int32 value) { return -value; });
	EXPECT_EQ(answer.Execute(5), -5);
	EXPECT_EQ(copy.Execute(5), 15);
	listener.Reset();
	EXPECT_FALSE(copy.IsBound());
	EXPECT_FALSE(copy.ExecuteIfBound(5));

	// A listener may unbind the delegate that calls it. Its captured values stay valid until it returns.
	FSimpleDelegate once;
	FString seen;
	once.BindLambda(
		[&once, &seen, text = FString(TEXT("captured"))]
		{
			once.Unbind();
			seen = text;
		});
	once.Execute();
	EXPECT_EQ(seen, TEXT("captured"));
	EXPECT_FALSE(once.ExecuteIfBound());
}

TEST(MulticastDelegate, CallsNewestListenerFirstAndSkipsDestroyedOnes)
{
	FOnChange onChange;
	bool handled = false;
	TArray<int32> order;
	const FDelegateHandle first = onChange.AddLambda([&order](int32, bool&) { order.Add(1); });
	auto listener = MakeShared<FListener>();
	TSharedPtr<FListener> dying = MakeShared<FListener>();
	onChange.AddSP(listener, &FListener::Note);
	onChange.AddSP(&*dying, &FListener::Note);
	onChange.AddLambda(
		[&order](int32, bool& outHandled)
		{
			order.Add(2);
			outHandled = true;
		});
	EXPECT_FALSE(onChange.Add(FOnChange::FDelegate()).IsValid());

	dying.Reset();
	onChange.Broadcast(7, handled);
	EXPECT_TRUE(handled);
	EXPECT_EQ(order, (TArray<int32>{2, 1}));
	EXPECT_EQ(listener->Notes, (TArray<int32>{7}));

	EXPECT_TRUE(onChange.Remove(first));
	EXPECT_FALSE(onChange.Remove(first));
	EXPECT_EQ(onChange.RemoveAll(&*listener), 1);
	order.Reset();
	onChange.Broadcast(8, handled);
	EXPECT_EQ(order, (TArray<int32>{2}));
	EXPECT_EQ(listener->Notes.Num(), 1);
}

/**
 * Listeners may add and remove listeners during a call. Each listener that stays bound is called exactly once, and nothing is used after it
 * was destroyed.
 */
TEST(MulticastDelegate, MayBeChangedByItsListeners)
{
	FSimpleMulticastDelegate event;
	FString log;
	FDelegateHandle victim = event.AddLambda([&log] { log += TEXT("victim "); });
	event.AddLambda(
		[&]
		{
			log += TEXT("adds ");
			for (int32 index = 0; index < 50; ++index)
			{
				event.AddLambda([&log] { log += TEXT("new "); });
			}
		});
	FDelegateHandle self;
	self = event.AddLambda(
		[&, text = FString(TEXT("self "))]
		{
			event.Remove(self);
			event.Remove(victim);
			log += text;
		});
	bool isInside = false;
	event.AddLambda(
		[&]
		{
			if (!isInside)
			{
				isInside = true;
				log += TEXT("again( ");
				event.Broadcast();
				log += TEXT(") ");
			}
		});
	event.Broadcast();
	EXPECT_EQ(log.Replace(TEXT("new "), TEXT("")), TEXT("again( self adds ) adds "));

	log.Reset();
	event.Clear();
	EXPECT_FALSE(event.IsBound());

	// A listener destroys the delegate during the call.
	auto owner = MakeUnique<FSimpleMulticastDelegate>();
	owner->AddLambda([&log] { log += TEXT("never"); });
	owner->AddLambda(
		[&owner, &log, text = FString(TEXT("last"))]
		{
			owner.Reset();
			log += text;
		});
	owner->Broadcast();
	EXPECT_EQ(log, TEXT("last"));
}

TEST(MulticastDelegate, GivesEachListenerItsOwnCopyOfAValue)
{
	TMulticastDelegate<void(FString)> event;
	TArray<FString> seen;
	for (int32 index = 0; index < 2; ++index)
	{
		event.AddLambda([&seen](FString text) { seen.Add(MoveTemp(text)); });
	}
	event.Broadcast(TEXT("a text that lies on the heap"));
	EXPECT_EQ(seen[0], seen[1]);
	EXPECT_EQ(seen[1].Len(), 28);
}
