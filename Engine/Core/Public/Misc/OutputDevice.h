#pragma once

#include "Logging/LogVerbosity.h"
#include "Misc/StringFormat.h"

#include <initializer_list>

class FName;
class FString;

/**
 * Something that takes lines of text: the console of a player, a file, the log itself.
 *
 * Unless a device says that any thread may use it, the log hands it its lines on the game thread only.
 */
class ENGINE_API FOutputDevice
{
public:
	FOutputDevice() = default;
	virtual ~FOutputDevice();
	FOutputDevice(const FOutputDevice&) = delete;
	FOutputDevice& operator=(const FOutputDevice&) = delete;

	virtual void Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category) = 0;
	/** Writes out what is held back. */
	virtual void Flush() {}
	/** True when any thread may call Serialize. The log still lets in one at a time. */
	virtual bool CanBeUsedOnAnyThread() const { return false; }

	void Log(const TCHAR* text);
	void Log(const FString& text);
	/** Lines in the manner of printf, of verbosity Log and without a category unless told otherwise. */
	template <typename... Args>
	void Logf(const TCHAR* format, Args... args)
	{
		Write(nullptr, ELogVerbosity::Log, format, {args...});
	}
	template <typename... Args>
	void Logf(ELogVerbosity::Type verbosity, const TCHAR* format, Args... args)
	{
		Write(nullptr, verbosity, format, {args...});
	}
	template <typename... Args>
	void CategorizedLogf(const FName& category, ELogVerbosity::Type verbosity, const TCHAR* format, Args... args)
	{
		Write(&category, verbosity, format, {args...});
	}

private:
	void Write(const FName* category, ELogVerbosity::Type verbosity, const TCHAR* format,
		std::initializer_list<FFormatArgument> arguments);
};
