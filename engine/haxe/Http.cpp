/*
 * Lets a script collect headers and parameters and then send them in one blocking request. The
 * setters return the object itself, so calls can be chained. request() builds a fresh HttpRequest
 * from the stored state, which it leaves unchanged, so the same object can send again. An Error
 * thrown by fetch() doesn't reach the caller but goes to `onError` as text.
 */
#include "haxe/Http.h"

#include "net/HttpClient.h"
#include "net/Url.h"

const Class& Http::classTable() {
    static const Class& table = define<Http, Object>("haxe.Http")
                                    .constructor<std::string>()
                                    .field("url", &Http::url)
                                    .field("onData", &Http::onData)
                                    .field("onError", &Http::onError)
                                    .method("setHeader", &Http::setHeader)
                                    .method("addHeader", &Http::addHeader)
                                    .method("setParameter", &Http::setParameter)
                                    .method("request", &Http::request, {false});
    return table;
}

Ref<Http> Http::setHeader(const std::string& name, const std::string& value) {
    std::erase_if(headers_, [&](const auto& header) { return header.first == name; });
    return addHeader(name, value);
}

Ref<Http> Http::addHeader(const std::string& name, const std::string& value) {
    headers_.emplace_back(name, value);
    return this;
}

Ref<Http> Http::setParameter(const std::string& name, const std::string& value) {
    // A parameter name occurs once. Setting it again moves it to the end of the form.
    std::erase_if(parameters_, [&](const auto& parameter) { return parameter.first == name; });
    parameters_.emplace_back(name, value);
    return this;
}

void Http::request(bool post) {
    std::string form;
    // The parameters a=1 and b=2 become "a=1&b=2". The separator depends on the form still being
    // empty, so the first pair gets none.
    for (const auto& [name, value] : parameters_)
        form += (form.empty() ? "" : "&") + urlEncode(name) + "=" + urlEncode(value);
    HttpRequest request;
    request.url = url;
    request.headers = headers_;
    if (post) {
        request.isPost = true;
        request.headers.emplace_back("Content-Type", "application/x-www-form-urlencoded");
        request.body = std::move(form);
    } else if (!form.empty()) {
        // The query has to stand before the fragment: x=1 turns "/p#top" into "/p?x=1#top".
        // Without a '#', find() returns npos, and min() makes that the end of the address.
        request.url.insert(std::min(url.find('#'), url.size()),
                           (url.find('?') == std::string::npos ? "?" : "&") + form);
    }

    std::string data, problem;
    try {
        data = fetch(request);
    } catch (const Error& error) {
        problem = error.message();
    }
    // A copy of the callback, which may therefore assign `onData` or `onError` while it runs.
    const auto answer = problem.empty() ? onData : onError;
    if (answer) answer(problem.empty() ? data : problem);
}
