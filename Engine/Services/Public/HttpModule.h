#pragma once

#include "Interfaces/IHttpRequest.h"
#include "Templates/Function.h"

/**
 * Makes web requests.
 *
 * No request leaves the machine, and all fail, unless the configuration says otherwise: [HTTP] bAllowRequests=True in Engine.ini.
 */
class ENGINE_API FHttpModule
{
public:
	static FHttpModule& Get();

	/** From any place, before there is a world too. */
	TSharedRef<IHttpRequest> CreateRequest();

	/** For tests: answers in place of the network, on the game thread in the next frame. Null = no answer. */
	using FResponder = TFunction<FHttpResponsePtr(const IHttpRequest&)>;
	void SetResponder(FResponder responder) { Responder = MoveTemp(responder); }
	const FResponder& GetResponder() const { return Responder; }
	static FHttpResponsePtr MakeResponse(int32 code, const FString& content);
	/** For tests: returns when every request has its answer, which is told in the next frame. */
	static void WaitForAnswers();

private:
	FResponder Responder;
};
