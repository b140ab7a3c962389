#include "HttpTransfer.h"

#include "Containers/StringConv.h"
#include "Logging/LogMacros.h"

#include <curl/curl.h>

DEFINE_LOG_CATEGORY_STATIC(LogHttp, Log, All);

static constexpr int32 MaxAnswerSize = 16 << 20;

static size_t ReceiveBytes(char* bytes, size_t, size_t count, void* target)
{
	TArray<ANSICHAR>& received = *static_cast<TArray<ANSICHAR>*>(target);
	if (received.Num() + count > MaxAnswerSize)
	{
		return 0;
	}
	received.Append(bytes, int32(count));
	return count;
}

bool TransferHttp(const FHttpQuestion& question, FHttpAnswer& outAnswer)
{
	static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
	CURL* const transfer = ready == CURLE_OK ? curl_easy_init() : nullptr;
	if (!transfer)
	{
		return false;
	}

	const FTCHARToUTF8 url(*question.URL);
	const FTCHARToUTF8 verb(*question.Verb);
	const FTCHARToUTF8 content(*question.Content);
	curl_slist* headers = nullptr;
	for (const auto& [name, value] : question.Headers)
	{
		headers = curl_slist_append(headers, TCHAR_TO_UTF8(*(name + TEXT(": ") + value)));
	}
	TArray<ANSICHAR> received;

	curl_easy_setopt(transfer, CURLOPT_URL, url.Get());
	curl_easy_setopt(transfer, CURLOPT_CUSTOMREQUEST, verb.Get());
	curl_easy_setopt(transfer, CURLOPT_HTTPHEADER, headers);
	if (content.Length() > 0)
	{
		curl_easy_setopt(transfer, CURLOPT_POSTFIELDSIZE, long(content.Length()));
		curl_easy_setopt(transfer, CURLOPT_POSTFIELDS, content.Get());
	}
	curl_easy_setopt(transfer, CURLOPT_WRITEFUNCTION, &ReceiveBytes);
	curl_easy_setopt(transfer, CURLOPT_WRITEDATA, &received);
	curl_easy_setopt(transfer, CURLOPT_PROTOCOLS_STR, "http,https");
	curl_easy_setopt(transfer, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
	curl_easy_setopt(transfer, CURLOPT_FOLLOWLOCATION, 1l);
	curl_easy_setopt(transfer, CURLOPT_MAXREDIRS, 5l);
	curl_easy_setopt(transfer, CURLOPT_CONNECTTIMEOUT, 10l);
	curl_easy_setopt(transfer, CURLOPT_TIMEOUT, 30l);
	curl_easy_setopt(transfer, CURLOPT_NOSIGNAL, 1l);

	const CURLcode result = curl_easy_perform(transfer);
	if (result == CURLE_OK)
	{
		long code = 0;
		curl_easy_getinfo(transfer, CURLINFO_RESPONSE_CODE, &code);
		outAnswer.Code = int32(code);
		outAnswer.Content = FUTF8ToTCHAR(received.GetData(), received.Num()).Get();
	}
	else
	{
		UE_LOG(LogHttp, Warning, TEXT("A web request failed: %hs"), curl_easy_strerror(result));
	}
	curl_slist_free_all(headers);
	curl_easy_cleanup(transfer);
	return result == CURLE_OK;
}
