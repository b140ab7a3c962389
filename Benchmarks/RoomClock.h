#pragma once

#include <algorithm>
#include <backtrace.h>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <execinfo.h>
#include <map>
#include <string>
#include <unistd.h>
#include <vector>

/**
 * Profiler that shows on which subjects ("rooms") this thread spends its frames. A room is a source folder, such as Conveyors.
 *
 * A signal takes a backtrace every millisecond. It counts for the outermost call that belongs to a room. While the worker threads run the
 * factory, that is the pass for which the game thread waits.
 */
class FRoomClock
{
public:
	FRoomClock()
	{
		Current = this;
		Looks.reserve(200'000);
		// The first call loads a library, which must not happen inside the signal handler.
		void* first;
		backtrace(&first, 1);
		struct sigaction action = {};
		action.sa_handler = [](int) { Current->Look(); };
		action.sa_flags = SA_RESTART;
		sigaction(SIGPROF, &action, nullptr);
		sigevent event = {};
		event.sigev_notify = SIGEV_THREAD_ID;
		event.sigev_signo = SIGPROF;
		event._sigev_un._tid = gettid();
		timer_create(CLOCK_MONOTONIC, &event, &Timer);
		constexpr timespec Millisecond = {0, 1'000'000};
		const itimerspec beat = {Millisecond, Millisecond};
		timer_settime(Timer, 0, &beat, nullptr);
	}
	~FRoomClock()
	{
		timer_delete(Timer);
		signal(SIGPROF, SIG_IGN);
	}
	FRoomClock(const FRoomClock&) = delete;

	void BeginFrame() { IsRunning = true; }
	void EndFrame()
	{
		IsRunning = false;
		++NumFrames;
	}

	/** Prints the milliseconds per frame of each room: average, maximum, and in the three longest frames. */
	void Print() const
	{
		constexpr size_t numLongest = 3;
		struct FShare
		{
			double Average = 0;
			int Most = 0;
			int InFrame = 0;
			size_t Frame = 0;
			int InLongest[numLongest] = {};
		};
		std::vector<std::pair<int, size_t>> longest(NumFrames);
		for (const FLook& look : Looks)
		{
			longest[look.Frame].first++;
			longest[look.Frame].second = look.Frame;
		}
		std::sort(longest.rbegin(), longest.rend());
		longest.resize(numLongest);
		std::map<std::string, FShare> rooms;
		std::map<void*, std::string> known;
		backtrace_state* const symbols = backtrace_create_state(
			nullptr, 0, [](void*, const char*, int) {}, nullptr);
		for (const FLook& look : Looks)
		{
			FShare& share = rooms[FindRoom(symbols, look, known)];
			share.Average += 1. / double(NumFrames);
			share.InFrame = share.Frame == look.Frame ? share.InFrame + 1 : 1;
			share.Frame = look.Frame;
			share.Most = std::max(share.Most, share.InFrame);
			for (size_t index = 0; index < numLongest; ++index)
			{
				share.InLongest[index] += longest[index].second == look.Frame;
			}
		}
		std::vector<std::pair<std::string, FShare>> sorted(rooms.begin(), rooms.end());
		std::sort(sorted.begin(), sorted.end(), [](const auto& a, const auto& b) { return a.second.Average > b.second.Average; });
		std::printf("%-28s%10s%10s   %s\n", "ms of a frame", "average", "at most", "in the longest frames");
		for (const auto& [room, share] : sorted)
		{
			std::printf("%-28s%10.2f%10d   %6d%6d%6d\n", room.c_str(), share.Average, share.Most, share.InLongest[0],
				share.InLongest[1], share.InLongest[2]);
		}
	}

private:
	struct FLook
	{
		size_t Frame;
		int Depth;
		void* Calls[60];
	};

	void Look()
	{
		if (IsRunning && Looks.size() < Looks.capacity())
		{
			FLook& look = Looks.emplace_back();
			look.Frame = NumFrames;
			look.Depth = backtrace(look.Calls, int(std::size(look.Calls)));
		}
	}

	static std::string FindRoom(backtrace_state* symbols, const FLook& look, std::map<void*, std::string>& known)
	{
		std::string room;
		for (int index = look.Depth - 1; index >= 0; --index)
		{
			const auto [entry, isNew] = known.try_emplace(look.Calls[index]);
			std::string& found = entry->second;
			if (isNew)
			{
				// Inlined calls are reported first.
				const auto read = [](void* data, uintptr_t, const char* file, int, const char* function)
				{
					std::string& text = *static_cast<std::string*>(data);
					text = Choose(file ? GetRoom(file, function ? function : "") : "", text);
					return 0;
				};
				backtrace_pcinfo(
					symbols, uintptr_t(look.Calls[index]) - 1, read, [](void*, const char*, int) {}, &found);
			}
			room = Choose(room, found);
		}
		return room.empty() ? "others" : room;
	}

	/** Returns the outer room, unless it is one that merely calls all others, such as World. */
	static std::string Choose(const std::string& outer, const std::string& inner)
	{
		const bool isVague =
			outer.empty() || outer == "World" || outer == "Objects" || (outer == "FactoryTick" && inner == "Conveyors");
		return isVague && !inner.empty() ? inner : outer;
	}

	static std::string GetRoom(const char* file, const char* function)
	{
		if (std::strstr(function, "TickConveyors"))
		{
			return "Conveyors";
		}
		if (std::strstr(file, "Garbage"))
		{
			return "Garbage";
		}
		for (const char* const place : {"Source/Varnholt/Private/", "Source/Varnholt/Public/", "Engine/", "Plugins/"})
		{
			if (const char* const found = std::strstr(file, place))
			{
				const char* const name = found + std::strlen(place);
				const std::string room(name, std::strcspn(name, "/"));
				return room == "Core" ? "" : room;
			}
		}
		return "";
	}

	static inline FRoomClock* Current;
	timer_t Timer;
	volatile bool IsRunning = false;
	size_t NumFrames = 0;
	std::vector<FLook> Looks;
};
