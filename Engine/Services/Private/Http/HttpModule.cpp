#include "HttpModule.h"

#include "Async/Async.h"
#include "HttpTransfer.h"
#include "Misc/ConfigCacheIni.h"

namespace
{
	class FHttpResponse final : public IHttpResponse
	{
	public:
		explicit FHttpResponse(FHttpAnswer answer) : Answer(MoveTemp(answer)) {}

		int32 GetResponseCode() const override { return Answer.Code; }
		FString GetContentAsString() const override { return Answer.Content; }

	private:
		const FHttpAnswer Answer;
	};

	class FHttpRequest final : public IHttpRequest, public TSharedFromThis<FHttpRequest>
	{
	public:
		void SetURL(const FString& url) override { Question.URL = url; }
		void SetVerb(const FString& verb) override { Question.Verb = verb; }
		void SetHeader(const FString& name, const FString& value) override;
		void SetContentAsString(const FString& content) override { Question.Content = content; }
		FHttpRequestCompleteDelegate& OnProcessRequestComplete() override { return OnComplete; }
		bool ProcessRequest() override;

		const FString& GetURL() const override { return Question.URL; }
		const FString& GetVerb() const override { return Question.Verb; }
		FString GetHeader(const FString& name) const override;
		const FString& GetContentAsString() const override { return Question.Content; }

	private:
		/** Returns true if the URL begins with http:// or https://, and URL, verb and headers contain no line breaks. */
		bool IsSound() const;
		void CompleteSoon(TFunction<FHttpResponsePtr()> getResponse);

		FHttpQuestion Question{.Verb = TEXT("GET")};
		FHttpRequestCompleteDelegate OnComplete;
		bool bIsUnderWay = false;
	};

	void FHttpRequest::SetHeader(const FString& name, const FString& value)
	{
		Question.Headers.RemoveAll([&name](const auto& header) { return header.Key == name; });
		Question.Headers.Emplace(name, value);
	}

	FString FHttpRequest::GetHeader(const FString& name) const
	{
		const auto* const header = Question.Headers.FindByPredicate([&name](const auto& known) { return known.Key == name; });
		return header ? header->Value : FString();
	}

	bool FHttpRequest::IsSound() const
	{
		const auto isOneLine = [](const FString& text) { return !text.Contains(TEXT("\r")) && !text.Contains(TEXT("\n")); };
		const int32 host = Question.URL.Find(TEXT("://")) + 3;
		return (Question.URL.StartsWith(TEXT("http://")) || Question.URL.StartsWith(TEXT("https://"))) &&
			   host < Question.URL.Len() && isOneLine(Question.URL) && isOneLine(Question.Verb) &&
			   !Question.Headers.ContainsByPredicate(
				   [isOneLine](const auto& header) { return !isOneLine(header.Key) || !isOneLine(header.Value); });
	}

	bool FHttpRequest::ProcessRequest()
	{
		if (bIsUnderWay)
		{
			return false;
		}
		bIsUnderWay = true;
		if (!IsSound())
		{
			CompleteSoon([] { return FHttpResponsePtr(); });
			return false;
		}

		bool isAllowed = false;
		GConfig->GetBool(TEXT("HTTP"), TEXT("bAllowRequests"), isAllowed, GEngineIni);
		if (FHttpModule::Get().GetResponder())
		{
			CompleteSoon([this] { return FHttpModule::Get().GetResponder()(*this); });
		}
		else if (isAllowed)
		{
			FHttpTransfers::Get().Start(Question,
				[self = AsShared()](TOptional<FHttpAnswer> answer)
				{
					const FHttpResponsePtr response = answer ? MakeShared<FHttpResponse>(MoveTemp(*answer)) : FHttpResponsePtr();
					self->CompleteSoon([response] { return response; });
				});
		}
		else
		{
			CompleteSoon([] { return FHttpResponsePtr(); });
		}
		return true;
	}

	void FHttpRequest::CompleteSoon(TFunction<FHttpResponsePtr()> getResponse)
	{
		AsyncTask(ENamedThreads::GameThread,
			[self = AsShared(), getResponse = MoveTemp(getResponse)]
			{
				const FHttpResponsePtr response = getResponse();
				self->bIsUnderWay = false;
				self->OnComplete.ExecuteIfBound(self, response, response.IsValid());
			});
	}
}

FHttpModule& FHttpModule::Get()
{
	static FHttpModule module;
	return module;
}

TSharedRef<IHttpRequest> FHttpModule::CreateRequest()
{
	return MakeShared<FHttpRequest>();
}

void FHttpModule::WaitForAnswers()
{
	FHttpTransfers::Get().Finish();
}

FHttpResponsePtr FHttpModule::MakeResponse(int32 code, const FString& content)
{
	return MakeShared<FHttpResponse>(FHttpAnswer{code, content});
}
