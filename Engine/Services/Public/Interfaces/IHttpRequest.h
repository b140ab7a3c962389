#pragma once

#include "Delegates/Delegate.h"
#include "Interfaces/IHttpResponse.h"
#include "Templates/SharedPointer.h"

class IHttpRequest;

using FHttpRequestPtr = TSharedPtr<IHttpRequest>;
using FHttpResponsePtr = TSharedPtr<IHttpResponse>;
/** Receives the request, the response, and true. Without a response, the second argument is null and the third is false. */
using FHttpRequestCompleteDelegate = TDelegate<void(FHttpRequestPtr, FHttpResponsePtr, bool)>;

/**
 * Request to a web server. Set its data, bind the completion delegate, then call ProcessRequest once.
 *
 * The request keeps itself alive until it is done. The completion delegate is always called, on the game thread in a later frame.
 */
class IHttpRequest
{
public:
	virtual ~IHttpRequest() = default;

	virtual void SetURL(const FString& url) = 0;
	virtual void SetVerb(const FString& verb) = 0;
	virtual void SetHeader(const FString& name, const FString& value) = 0;
	/** Sent as UTF-8. */
	virtual void SetContentAsString(const FString& content) = 0;
	virtual FHttpRequestCompleteDelegate& OnProcessRequestComplete() = 0;
	/** Returns false if the request cannot be started. The completion delegate is called anyway. */
	virtual bool ProcessRequest() = 0;

	virtual const FString& GetURL() const = 0;
	virtual const FString& GetVerb() const = 0;
	/** Returns an empty string if the header was not set. */
	virtual FString GetHeader(const FString& name) const = 0;
	virtual const FString& GetContentAsString() const = 0;
};
