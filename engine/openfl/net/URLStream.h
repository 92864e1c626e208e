// Downloads in the background. Dispatches "progress" whenever new bytes can be read, and finally "complete"
// or "ioError".
#pragma once

#include "openfl/events/EventDispatcher.h"

#include <memory>

class ByteArray;
class URLRequest;

class URLStream : public EventDispatcher {
public:
    static const Class& classTable();
    ~URLStream() override;

    void load(Ref<URLRequest> request);
    // Stops the download. Bytes that have already arrived can still be read.
    void close();
    int bytesAvailable() const { return int(received_.size()); }
    // Moves the next `length` bytes into the array, where they start at `offset`. Length 0 means all that
    // have arrived.
    void readBytes(Ref<ByteArray> target, int offset = 0, int length = 0);

protected:
    virtual void completed() {} // called before "complete" is dispatched
    std::string received_;

private:
    struct Transfer;
    void takeIn(const std::shared_ptr<Transfer>& transfer);
    std::shared_ptr<Transfer> transfer_; // of the running download; null when there is none
    Ref<URLStream> self_;                // keeps the stream alive while it loads
};
