// Pointers that own a writer or reader of the block database's tables, and close it.
#pragma once

#include <memory>

#include "store/blockdb/engine.h"
#include "store/blockdb/table_reader.h"
#include "store/blockdb/table_writer.h"

namespace zn {

struct CloseTable {
    BDBEngine* engine = nullptr;
    void operator()(BDBTableWriter* writer) const { engine->CloseTableWriter(writer); }
    void operator()(BDBTableReader* reader) const { engine->CloseTableReader(reader); }
};
using TableWriter = std::unique_ptr<BDBTableWriter, CloseTable>;
using TableReader = std::unique_ptr<BDBTableReader, CloseTable>;

// Empty when the database has no such table.
inline TableReader open_reader(BDBEngine& engine, const char16_t* table, uint32_t channel) {
    BDBTableReader* reader = nullptr;
    engine.OpenTableReader(table, channel, &reader);
    return {reader, {&engine}};
}

}  // namespace zn
