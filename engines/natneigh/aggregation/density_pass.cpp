/*
 * Forms groups greedily, the densest first. Each point with company gets the density of the group
 * it would seed, and a priority queue yields the best seed. Taking a group changes what its
 * neighbours could gather, so the free points around it become stale and are measured again before
 * the next seed is chosen. Measuring runs on all workers, while taking groups and changing the
 * queue stay on one thread. Points left without a group are handed out at the end.
 */
#include <algorithm>
#include <cmath>
#include <queue>
#include <utility>
#include <vector>

#include "engines/natneigh/aggregation/circle_search.h"
#include "engines/natneigh/aggregation/passes.h"
#include "platform/parallel.h"

namespace natneigh {
namespace {

/// In normalised units.
constexpr double leastSpread = 1e-10;
/// A new group may have changed the densities within so many aggregation distances.
constexpr double reachOfChange = 3;
constexpr std::size_t searchesPerShare = 32;
constexpr Index singlesPerReport = 1024;

struct Seed {
    double density;
    Index point;

    /// Whether the other comes first.
    bool operator<(const Seed& other) const {
        // The queue yields its largest element, so among equal densities the higher position must
        // compare as less: of points 3 and 8, point 3 comes out first.
        return density != other.density ? density < other.density : point > other.point;
    }
};

class DensityPass {
public:
    // The searches refer to the free points and are built from them, so that member must be
    // declared first. The settings are kept by reference and must outlive the pass.
    DensityPass(const Cloud& cloud, const DensitySettings& settings, platform::Progress& progress)
        : cloud_(cloud),
          settings_(settings),
          progress_(progress),
          points_(cloud, CircleSearch::reachFor(settings.distance)),
          searches_(platform::workerCount(), CircleSearch(points_, settings.distance)),
          densities_(cloud.size()) {}

    bool run(const GroupSink& sink) {
        const auto count = static_cast<Index>(cloud_.size());
        // Points that are alone can never form a group, so they keep density 0 and never enter the
        // queue.
        for (Index point = 0; point < count; ++point) {
            if (!points_.isAlone(point)) stale_.push_back(point);
        }
        progress_.setStage(settings_.fromPercent, percentNow());
        if (!renewDensities() || !takeGroups(sink)) return false;

        // Besides the points that were always alone, this catches those whose neighbours were all
        // taken by other groups. They need not be marked as taken, since no search follows.
        for (Index point = 0; point < count; ++point) {
            if (!points_.isFree(point)) continue;
            if (done_++ % singlesPerReport == 0 && !progress_.reportPercent(static_cast<int>(percentNow())))
                return false;
            sink(Group(&point, 1));
        }
        return true;
    }

private:
    /// The first densities count as half of the work.
    double percentNow() const {
        // With stages from 15 to 95 and nothing done, the share is 0 and the result 55, where the
        // first measuring ends; with all points done it is 95.
        const double share = static_cast<double>(done_) / static_cast<double>(cloud_.size());
        return std::lerp(settings_.fromPercent, settings_.toPercent, (1 + share) / 2);
    }

    double densityOf(Group group) const {
        // A density of 0 keeps a point out of the queue.
        if (group.size() < 2) return 0;
        const auto members = static_cast<double>(group.size());
        if (settings_.exponent < 0) return members;
        const Point2 centroid = centroidOf(cloud_, group);
        double distances = 0;
        for (const Index member : group) distances += std::sqrt(squaredDistance(cloud_[member].place, centroid));
        // The sum of distances is 0 when all members share one place, and the lower bound keeps
        // the division finite. For exponent 0 and four members each 0.1 from the centroid, the
        // spread is 0.4 and the density 16 / 0.16 = 100.
        const double spread = std::max(distances / settings_.scale, leastSpread);
        return std::pow(members, settings_.exponent + 2) / (spread * spread);
    }

    /// Of the stale points. Their old entries stay in the queue and are known by their density.
    bool renewDensities() {
        renewed_.resize(stale_.size());
        const bool isDone =
            platform::parallelFor(stale_.size(), searchesPerShare, progress_, [&](platform::Share share) {
                for (std::size_t i = share.begin; i < share.end; ++i) {
                    // Each worker uses its own search and writes only to its own slots, so no
                    // locking is needed.
                    renewed_[i] = densityOf(searches_[share.worker].groupOf(stale_[i]));
                }
            });
        if (!isDone) return false;
        for (std::size_t i = 0; i < stale_.size(); ++i) {
            // An unchanged density still has its valid entry in the queue, so only a changed one
            // is pushed.
            const bool isChanged = std::exchange(densities_[stale_[i]], renewed_[i]) != renewed_[i];
            if (isChanged && renewed_[i] > 0) seeds_.push({renewed_[i], stale_[i]});
        }
        stale_.clear();
        return true;
    }

    bool takeGroups(const GroupSink& sink) {
        geometry::Neighbours scratch;
        while (!seeds_.empty()) {
            const Seed seed = seeds_.top();
            seeds_.pop();
            // A point measured first at 9 and later at 4 has two entries; the one with 9 surfaces
            // first, no longer matches and is dropped. Exact comparison works because both numbers
            // are copies of one result.
            if (!points_.isFree(seed.point) || densities_[seed.point] != seed.density) continue;

            // The queue holds only densities, so the members are searched again here.
            const Group group = searches_.front().groupOf(seed.point);
            if (group.size() > 1) {
                points_.take(group);
                sink(group);
                done_ += static_cast<Index>(group.size());
            }
            const double reach = geometry::justBelow(reachOfChange * settings_.distance);
            // The group is already marked as taken, so only points that can still be seeds become
            // stale.
            points_.forEachWithin(centroidOf(cloud_, group), reach, scratch,
                                  [&](Index point) { stale_.push_back(point); });
            // A stage of no width holds the display still during the renewal, yet still allows a
            // cancel.
            progress_.setStage(percentNow(), percentNow());
            if (!progress_.report(0, 1) || !renewDensities()) return false;
        }
        return true;
    }

    const Cloud& cloud_;
    const DensitySettings& settings_;
    platform::Progress& progress_;
    FreePoints points_;
    std::vector<CircleSearch> searches_;  ///< one for each thread
    std::vector<double> densities_;
    std::priority_queue<Seed> seeds_;
    std::vector<Index> stale_;
    std::vector<double> renewed_;
    Index done_ = 0;
};

}  // namespace

bool groupByDensity(const Cloud& cloud, const DensitySettings& settings, const GroupSink& sink,
                    platform::Progress& progress) {
    return DensityPass(cloud, settings, progress).run(sink);
}

}  // namespace natneigh
