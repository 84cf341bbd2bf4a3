/*
 * Copies models and results between C++ containers and zeroed C blocks. Nested results end in a
 * null at both pointer levels, so freeing them takes no counts, but the length of a series is
 * stored nowhere and reading them back needs the counts from the caller. When an allocation fails
 * midway, what was built so far is freed before the exception goes on.
 */
#include "engines/geostat/semivar/foreign_records.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <new>
#include <utility>

#include "engines/estimators/setting_checks.h"

namespace semivar {
namespace {

/// Zeros, and one more than asked for.
template <class Element>
Element* newBlock(std::size_t count) {
    // The spare zero element is the end mark of pointer arrays: two directions get three entries,
    // the last null. It also keeps a request for 0 elements from being a block of size zero.
    auto* const block = static_cast<Element*>(std::calloc(count + 1, sizeof(Element)));
    if (!block) throw std::bad_alloc();
    return block;
}

template <class Number>
Number* blockOf(std::span<const Number> numbers) {
    auto* const block = newBlock<Number>(numbers.size());
    std::copy(numbers.begin(), numbers.end(), block);
    return block;
}

}  // namespace

void VMDSet(VMData& record, const VMD_Trans& model) {
    // The pointers start as null so that cleaning up after a failure frees only what was
    // allocated. Arrays the record held before are not freed, so a filled record needs `DelVMD`
    // first.
    record = {model.count,       model.nugget,       nullptr, nullptr, nullptr, nullptr, nullptr,
              model.anisotropic, FitStatus::NotTried};
    try {
        // The element type is spelled out because a span is not deduced from an array.
        record.types = blockOf<std::int32_t>(model.type);
        record.range = handedOver(model.range);
        record.sill = handedOver(model.sill);
        record.angle = handedOver(model.angle);
        record.ratio = handedOver(model.ratio);
    } catch (const std::bad_alloc&) {
        DelVMD(record);
        throw;
    }
}

void DelVMD(VMData& record) {
    // Leaving null behind makes a second call harmless, and `modelOf` then refuses the record.
    std::free(std::exchange(record.types, nullptr));
    for (float** field : {&record.range, &record.sill, &record.angle, &record.ratio}) {
        std::free(std::exchange(*field, nullptr));
    }
}

VariogramModel modelOf(const VMData& record) {
    estimators::requireSetting(record.types && record.range && record.sill && record.angle && record.ratio);
    // The arrays carry no length, so each must hold at least `count` entries.
    estimators::requireSetting(record.count >= 0 && record.count <= maxStructures);
    VariogramModel model;
    for (int i = 0; i < record.count; ++i) {
        model.AddStructure(NoModel);
        model.SetStructure(i, record.types[i], record.range[i], record.sill[i], record.angle[i], record.ratio[i],
                           record.nugget);
    }
    model.anisotropic = record.anisotropic;
    return model;
}

VMData* handedOver(const VariogramModel& model) {
    std::unique_ptr<VMData, void (*)(void*)> record(newBlock<VMData>(1), std::free);
    VMDSet(*record, model);
    // This has to follow `VMDSet`, which resets the status to `NotTried`.
    record->fitStatus = model.fitStatus;
    return record.release();
}

float* handedOver(std::span<const float> numbers) {
    return blockOf(numbers);
}

float*** handedOver(const VariogramResults& results) {
    // `freeResults` can clean up a half-built block because unfilled entries are zero. If the
    // second statistic cannot be allocated, its entry is null and the walk stops after the first.
    std::unique_ptr<float**[], decltype(&freeResults)> blocks(newBlock<float**>(results.size()), freeResults);
    for (std::size_t statistic = 0; statistic < results.size(); ++statistic) {
        blocks[statistic] = newBlock<float*>(results[statistic].size());
        for (std::size_t direction = 0; direction < results[statistic].size(); ++direction) {
            blocks[statistic][direction] = handedOver(results[statistic][direction]);
        }
    }
    return blocks.release();
}

VariogramResults resultsOf(float* const* const* blocks, int statistics, int directions, int lagCount) {
    estimators::requireSetting(blocks && statistics >= 1 && directions >= 1 && lagCount >= 0);
    VariogramResults results(statistics);
    for (int statistic = 0; statistic < statistics; ++statistic) {
        // Each series is copied, so the blocks may be freed afterwards. A `lagCount` of 0 gives
        // empty series.
        for (const float* series : std::span(blocks[statistic], directions)) {
            results[statistic].emplace_back(series, series + lagCount);
        }
    }
    return results;
}

void freeResults(float*** blocks) {
    // The walk ends at the first null, so `blocks` itself must not be null and no entry before the
    // end may be.
    for (float*** statistic = blocks; *statistic; ++statistic) {
        for (float** series = *statistic; *series; ++series) std::free(*series);
        std::free(static_cast<void*>(*statistic));
    }
    std::free(static_cast<void*>(blocks));
}

}  // namespace semivar
