#pragma once

#include "Delegates/Delegate.h"
#include "Interfaces/IHttpResponse.h"
#include "Templates/SharedPointer.h"

class IHttpRequest;

using FHttpRequestPtr = TSharedPtr<IHttpRequest>;
using FHttpResponsePtr = TSharedPtr<IHttpResponse>;
/** Without an answer the response is null, and the last parameter false. */
using FHttpRequestCompleteDelegate = TDelegate<void(FHttpRequestPtr, FHttpResponsePtr, bool)>;

/**
 * A question to a web server. Set it up, bind the completion, then process it, once.
 *
 * It keeps itself alive until it is done. The completion comes on the game thread in a later frame, whatever happens.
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
	/** False when it cannot even begin; the completion comes all the same. */
	virtual bool ProcessRequest() = 0;

	virtual const FString& GetURL() const = 0;
	virtual const FString& GetVerb() const = 0;
	/** Empty when it was not set. */
	virtual FString GetHeader(const FString& name) const = 0;
	virtual const FString& GetContentAsString() const = 0;
};
