#include "cloud/CloudConfigs.h"

#include "core/BaseApplication.h"
#include "core/ZipHelper.h"
#include "engine/services/JsonRecord.h"

namespace {

struct Body {
    std::vector<ConfigFileItem> ConfigFiles;

    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("ConfigFiles", ConfigFiles);
    }
};

}  // namespace

CloudConfigs::CloudConfigs(std::shared_ptr<CloudObject> data) : m_data(std::move(data)) {
    Refresh();
}

void CloudConfigs::Refresh() {
    for (const auto& [key, member] : {std::pair("ConfigVersion", &CloudConfigs::ConfigVersion),
                                      {"ConfigGameMinVersion", &CloudConfigs::ConfigGameMinVersion},
                                      {"ConfigGameMaxVersion", &CloudConfigs::ConfigGameMaxVersion}})
        if (m_data->Has(key)) this->*member = m_data->Get<int>(key);
    if (m_data->Has("ChannelName")) ChannelName = m_data->Get<std::string>("ChannelName");
}

void CloudConfigs::DownLoadBody(const engine::Call& finished) {
    m_data->Body->DownLoadText(engine::Free(
        [self = shared_from_this(), finished](CloudObject*, const std::string& text, const CloudRequestState& state) {
            if (!state.ResponseSuccess) return;
            const auto body = std::make_shared<std::optional<Body>>();
            BaseApplication::RunAsync(
                [body, text] {
                    *body = engine::ReadRecord<Body>(engine::ParseJson(ZipHelper::GZipDecompressString(text)));
                },
                engine::Free([self, body, finished] {
                    if (!*body) return;
                    self->ConfigFiles = std::move((*body)->ConfigFiles);
                    finished();
                }));
        }));
}
