/*
 * Compresses a recording into an Ogg Vorbis file. WriteOgg hands the samples to an OggWriter in
 * pieces, and they pass through the library as blocks, packets and pages before they reach the
 * stream. The writer puts out the headers when it is made, so sound can follow at once, and the
 * last Add must be an empty one. The stream's state is looked at once, at the end.
 */
#include "SoundFile.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <fstream>

#include <vorbis/vorbisenc.h>

namespace {

using Path = std::filesystem::path;

constexpr float Quality = 0.3f;  // 0 to 1: about 110 kbit a second

// Both sides, or one where they are the same.
std::vector<const std::vector<float>*> ChannelsOf(const Recording& recording) {
    // Compares all samples. The pointers lead into the recording, which must outlive them.
    if (recording.Left == recording.Right) return {&recording.Left};
    return {&recording.Left, &recording.Right};
}

// The library's parts of one encoding, let go together.
class OggWriter {
public:
    OggWriter(std::ofstream& stream, int channels) : m_stream(stream) {
        vorbis_info_init(&m_info);
        if (vorbis_encode_init_vbr(&m_info, channels, SampleRate, Quality) != 0)
            throw std::runtime_error("the sound can't be compressed");
        vorbis_comment_init(&m_comment);
        vorbis_analysis_init(&m_analysis, &m_info);
        vorbis_block_init(&m_analysis, &m_block);
        // The file holds a single stream, so a fixed serial number is enough.
        ogg_stream_init(&m_pages, 1);
        ogg_packet heads[3];
        vorbis_analysis_headerout(&m_analysis, &m_comment, &heads[0], &heads[1], &heads[2]);
        for (ogg_packet& head : heads) ogg_stream_packetin(&m_pages, &head);
        // Flushing forces the headers out even if they don't fill a page, because Ogg Vorbis wants
        // the sound to begin on a new one.
        ogg_page page;
        while (ogg_stream_flush(&m_pages, &page) != 0) Write(page);
    }
    // In reverse order of their making, as the block uses the analysis, and the analysis uses the
    // info.
    ~OggWriter() {
        ogg_stream_clear(&m_pages);
        vorbis_block_clear(&m_block);
        vorbis_dsp_clear(&m_analysis);
        vorbis_comment_clear(&m_comment);
        vorbis_info_clear(&m_info);
    }
    // A copy would clear the same library parts twice.
    OggWriter(const OggWriter&) = delete;

    // No samples end the sound.
    void Add(const std::vector<const std::vector<float>*>& channels, size_t first, size_t count) {
        // The library's own memory, one array for each channel. It must be filled before the count
        // is reported below.
        float** room = vorbis_analysis_buffer(&m_analysis, static_cast<int>(count));
        for (size_t i = 0; i < channels.size(); ++i) std::copy_n(channels[i]->begin() + first, count, room[i]);
        vorbis_analysis_wrote(&m_analysis, static_cast<int>(count));
        ogg_packet packet;
        ogg_page page;
        // The encoder gathers samples until it has a block, so one call may yield none or several.
        // Full pages are written here, and a part of one waits for later packets or the end.
        while (vorbis_analysis_blockout(&m_analysis, &m_block) == 1) {
            vorbis_analysis(&m_block, nullptr);
            vorbis_bitrate_addblock(&m_block);
            while (vorbis_bitrate_flushpacket(&m_analysis, &packet) != 0) {
                ogg_stream_packetin(&m_pages, &packet);
                while (ogg_stream_pageout(&m_pages, &page) != 0) Write(page);
            }
        }
    }

private:
    void Write(const ogg_page& page) {
        m_stream.write(reinterpret_cast<const char*>(page.header), page.header_len);
        m_stream.write(reinterpret_cast<const char*>(page.body), page.body_len);
    }

    std::ofstream& m_stream;
    vorbis_info m_info;
    vorbis_comment m_comment;
    vorbis_dsp_state m_analysis;
    vorbis_block m_block;
    ogg_stream_state m_pages;
};

void WriteOgg(const Recording& recording, std::ofstream& stream) {
    constexpr size_t Step = 4096;
    const auto channels = ChannelsOf(recording);
    OggWriter writer(stream, static_cast<int>(channels.size()));
    // 10000 samples go in as 4096, 4096 and 1808. The left side sets the count, so the right one
    // must be at least as long.
    for (size_t i = 0; i < recording.Left.size(); i += Step)
        writer.Add(channels, i, std::min(Step, recording.Left.size() - i));
    writer.Add(channels, 0, 0);
}

}  // namespace

void WriteSound(const Recording& recording, const Path& folder, const std::string& name) {
    const Path file = folder / (name + ".ogg");
    std::ofstream stream(file, std::ios::binary);
    WriteOgg(recording, stream);
    // A file that couldn't be opened is caught here too, since its stream has failed from the
    // start.
    if (!stream) throw std::runtime_error(file.string() + ": can't be written");
}
