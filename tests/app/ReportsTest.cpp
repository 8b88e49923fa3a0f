// The reports that the sample's server keeps.
#include "content/Reports.h"

#include <gtest/gtest.h>

#include "base/Files.h"
#include "support/TestEngine.h"

namespace {

// Hands uploaded forms to Reports and reads them back by name from a temporary folder. Form builds
// the multipart call and puts the file name in as it is, so a test can send names with path parts.
// Keep tells whether it took a report, and Find gives its text or nothing.
content::HttpCall Form(const std::string& name, const std::string& text) {
    return {.method = "POST",
            .target = "/profile/report",
            .body = "--line\r\nContent-Disposition: form-data; name=\"file\"; filename=\"" + name +
                    "\"\r\nContent-Type: text/plain\r\n\r\n" + text + "\r\n--line--\r\n",
            .headers = {{"content-type", "multipart/form-data; boundary=line"}}};
}

TEST(Reports, GoOnInAFileOfTheirOwn) {
    test::TemporaryFolder folder;
    const content::Reports reports(folder.path);
    for (const char* text : {"first", "second", "third"}) {
        EXPECT_TRUE(reports.Keep(Form("hero_mem_graph.csv", text)));
        EXPECT_TRUE(reports.Keep(Form("hero_fps_graph.csv", text)));
    }
    // Earlier memory graphs move to numbered names and the newest keeps the plain one, while the
    // frame rate graph is simply replaced.
    EXPECT_EQ(reports.Find("hero_mem_graph1.csv"), "first");
    EXPECT_EQ(reports.Find("hero_mem_graph2.csv"), "second");
    EXPECT_EQ(reports.Find("hero_mem_graph.csv"), "third");
    EXPECT_EQ(reports.Find("hero_fps_graph.csv"), "third");
    EXPECT_FALSE(reports.Find("hero_fps_graph1.csv"));
}

TEST(Reports, StayInTheirFolder) {
    test::TemporaryFolder folder;
    // One level down, so that "../secret" leads to a file that really exists.
    const content::Reports reports(folder.path / "reports");
    // The empty line inside looks like the one that ends a part's headers, so the text must be
    // split only at the first.
    const std::string text = "a,b\r\n\r\n1,2\n";
    EXPECT_TRUE(reports.Keep(Form("hero_fps.csv", text)));
    EXPECT_EQ(reports.Find("hero_fps.csv"), text);

    base::WriteFile(folder.path / "secret", "mine");
    for (const std::string name : {"", ".", "..", "../secret", "/secret", "a/b", "a\\b"}) {
        EXPECT_FALSE(reports.Keep(Form(name, text))) << name;
        EXPECT_FALSE(reports.Find(name)) << name;
    }
    // Longer than common file systems allow a name to be.
    EXPECT_FALSE(reports.Keep(Form(std::string(1000, 'x'), text)));
    EXPECT_FALSE(reports.Keep({.method = "POST", .body = "no form"}));
    EXPECT_EQ(base::ReadFile(folder.path / "secret"), "mine");
}

}  // namespace
