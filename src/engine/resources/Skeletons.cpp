#include "engine/resources/Skeletons.h"

#include "engine/resources/TextureMaker.h"

namespace resources {

const std::vector<DataPatientMovieResource::Row>& DataPatientMovieResource::rows() {
  static const std::vector<Row> rows = {
      {0, "GanMao"},          {1, "ZhongGanMao"},    {2, "JiaLiDun"},        {3, "GongZhuBing"},
      {4, "BaoFaHu"},         {5, "XiangSiBing"},    {6, "YiZhuangPi"},      {7, "WangXiangZheng"},
      {8, "QiangPoZheng"},    {9, "YouLing1"},       {10, "YouLing2"},       {11, "YouLing3"},
      {12, "SangShi1"},       {13, "SangShi2"},      {14, "SangShi3"},       {99, "CaiPanPVP"},
      {100, "VelbrookShadow"}, {101, "HellDoorXiaoChou"}, {102, "XinShu2"},  {10000, "FormLoadingMicro"},
      {10001, "FormLoading"}, {10002, "YuYanXuanZe"}, {10003, "HaiDao"},     {10004, "JianSheHongXin"},
      {10005, "DaKaBi"},      {10006, "MovieMeiRiJiangLi"}, {10007, "FormLoginCellLeft"}, {10008, "ShaYiLong_PVPZhuangShi"},
      {10009, "JiaoMai"},     {10010, "GuangZhuan_JinHuangSe"}, {10011, "Loading03"}, {10012, "DongHua_JiaXue"},
      {10013, "HuangXiBao_TiaoWenYanShi"}, {10014, "JuGuangDeng"}, {10015, "QiaoChuiZi"}};
  return rows;
}

DataPatientMovieResource& DataPatientMovieResource::instance() {
  static DataPatientMovieResource table;
  return table;
}

void DataPatientMovieResource::_getSingleServerData(std::uint32_t key, std::function<void()> done) {
  auto row = std::find_if(rows().begin(), rows().end(), [&](const Row& r) { return r.id == key; });
  if (row == rows().end()) return done();
  constexpr bool kXml = true, kJson = true;
  auto paths = loading::getSpriteSeriesFiles(loading::getAssetFile(std::string("patientmovie/") + row->file + ".atf"), kXml, kJson);
  loading::loadSeries(base::Scope::program(), paths, [this, key, path = paths[0], done = std::move(done)](std::vector<loading::Content>& files) {
    if (auto data = makeSkeleton(path, files[0], files[1], files[2])) addData(key, data);
    done();
  });
}

void createSimpleAnimationMovie(const base::Life& life, std::uint32_t key,
                                std::function<void(base::Ref<platform::SkeletonAnimation>)> done, const std::string& animation, bool loop) {
  constexpr double kMix = 0.1;
  DataPatientMovieResource::instance().getSingleData(life, key, [=](const base::Ref<platform::SkeletonData>* data) {
    if (!data) return done(nullptr);
    auto movie = base::make<platform::SkeletonAnimation>(*data, kMix);
    platform::AnimationClock::add(movie.get());
    movie->setAnimation(animation, loop);
    done(movie);
  });
}

}  // namespace resources
