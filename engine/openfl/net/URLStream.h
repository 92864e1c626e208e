// Loads from the network while the game goes on. It dispatches "progress" whenever bytes have come, which can
// be read at once, and at the end "complete" or "ioError".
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
    // Nothing arrives any more. What has come can still be read.
    void close();
    int bytesAvailable() const { return int(received_.size()); }
    // Moves bytes into the array, from `offset` on; 0 means all of them.
    void readBytes(Ref<ByteArray> target, int offset = 0, int length = 0);

protected:
    virtual void completed() {} // before "complete"
    std::string received_;

private:
    struct Transfer;
    void takeIn(const std::shared_ptr<Transfer>& transfer);
    std::shared_ptr<Transfer> transfer_; // the one under way
    Ref<URLStream> self_;                // a stream that loads stays alive
};
