#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "HAL/CriticalSection.h"
#include "Templates/Function.h"

#include <thread>

/** A web server for one test, on a free port of this computer. It handles one request after the other. */
class FWebServer
{
public:
	/** Gets the raw request, and returns the raw answer. */
	using FAnswer = TFunction<FString(const FString&)>;

	explicit FWebServer(FAnswer answer);
	~FWebServer();

	FString GetURL(const TCHAR* path) const;
	TArray<FString> GetRequests() const;

private:
	void Run();
	void Serve(int client);

	FAnswer Answer;
	int Socket;
	uint16 Port;
	mutable FCriticalSection Section;
	TArray<FString> Requests;
	std::thread Thread;
};
