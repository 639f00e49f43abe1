#include "albumist/gob/render/reply_order.h"

BGD_ReplyOrder::Turn::Turn(std::shared_ptr<BGD_ReplyOrder> order) : order_(std::move(order)) {
    const std::lock_guard lock(order_->mutex_);
    number_ = order_->first_number_ + order_->places_.size();
    order_->places_.emplace_back();
}

void BGD_ReplyOrder::Turn::Reply(const AS_Address& to, std::unique_ptr<AS_Message> reply) {
    const std::shared_ptr<BGD_ReplyOrder> order = std::move(order_);
    if (!order)
        return;
    // Posting under the lock keeps two threads from passing each other on the last step.
    const std::lock_guard lock(order->mutex_);
    std::deque<Place>& places = order->places_;
    places[number_ - order->first_number_] = {true, to, std::move(reply)};
    for (; !places.empty() && places.front().over; order->first_number_++) {
        if (places.front().reply)
            places.front().to.Post(std::move(places.front().reply));
        places.pop_front();
    }
}
