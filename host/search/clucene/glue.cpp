// What our search asks of CLucene, as plain C functions.
//
// Texts cross as UTF-16 units, each in a wchar_t: the index keeps 16-bit units, so the two halves of an emoji must stay
// apart. The caller has split texts into words already, so a blank is all that parts them here.
#include "CLucene.h"
#include "CLucene/search/MultiPhraseQuery.h"
#include "CLucene/index/_MultiSegmentReader.h"
#include "CLucene/index/Terms.h"
#include "CLucene/store/IndexInput.h"
#include "CLucene/store/IndexOutput.h"
#include <algorithm>
#include <cstdio>
#include <emscripten/emscripten.h>
#include <map>
#include <string>
#include <vector>

using namespace lucene::analysis;
using namespace lucene::document;
using namespace lucene::index;
using namespace lucene::queryParser;
using namespace lucene::search;
using namespace lucene::store;
using std::string;
using std::vector;
using std::wstring;

#define API extern "C" EMSCRIPTEN_KEEPALIVE

static string answer, failure;

struct Index {
  RAMDirectory* directory = NULL;
  PerFieldAnalyzerWrapper* analyzer = NULL;
  IndexWriter* writer = NULL;
  IndexReader* reader = NULL;
  IndexSearcher* searcher = NULL;
  /** The writer has changes that the reader doesn't see. */
  bool isDirty = true;
  /** By field and number of the document, for the open reader. */
  std::map<wstring, vector<wstring>> sortKeys;
};

// ------------------------------------------------------------------------------------------------ queries

/** The last word of a phrase may be the beginning of one: "black ca*". */
class PhraseParser : public QueryParser {
  IndexReader* reader;

  static bool isText(const wstring& field) {
    return field == L"content" || field.find(L"Text") != wstring::npos || field == L"titleAlt";
  }

public:
  PhraseParser(Analyzer* analyzer, IndexReader* reader) : QueryParser(L"content", analyzer), reader(reader) {
    setUseOldRangeQuery(false);
    setAllowLeadingWildcard(true);
    setLowercaseExpandedTerms(false);
  }

  Query* getFieldQuery(const wchar_t* field, wchar_t* text) {
    wstring words(text);
    size_t lastBlank = words.rfind(L' ');
    if (lastBlank == wstring::npos || words.back() != L'*' || !isText(field))
      return QueryParser::getFieldQuery(field, text);
    wstring prefix = words.substr(lastBlank + 1, words.size() - lastBlank - 2);
    vector<Term*> ends;
    Term* first = _CLNEW Term(field, prefix.c_str());
    TermEnum* terms = reader->terms(first);
    do {
      Term* term = terms->term(false);
      if (!term || wcscmp(term->field(), field) || wcsncmp(term->text(), prefix.c_str(), prefix.size())) break;
      ends.push_back(_CLNEW Term(field, term->text()));
    } while (terms->next());
    terms->close();
    _CLDELETE(terms);
    if (ends.empty()) ends.push_back(_CLNEW Term(field, words.c_str()));
    _CLDECDELETE(first);

    MultiPhraseQuery* query = _CLNEW MultiPhraseQuery();
    for (size_t at = 0; at < lastBlank;) {
      size_t end = words.find(L' ', at);
      if (end > at) {
        Term* term = _CLNEW Term(field, words.substr(at, end - at).c_str());
        query->add(term);
        _CLDECDELETE(term);
      }
      at = end + 1;
    }
    lucene::util::ValueArray<Term*> all(ends.size());
    for (size_t i = 0; i < ends.size(); i++) all.values[i] = ends[i];
    query->add(&all);
    for (size_t i = 0; i < ends.size(); i++) _CLDECDELETE(ends[i]);
    return query;
  }
};

struct Collector : public HitCollector {
  vector<std::pair<int, float>> found;
  void collect(const int32_t document, const float_t score) { found.push_back(std::make_pair(document, score)); }
};

/** The library's own cache looks every term up in every segment: a second for 10,000 notes after each change. */
static const vector<wstring>& sortKeysOf(Index* index, const wchar_t* field) {
  vector<wstring>& keys = index->sortKeys[field];
  if ((int)keys.size() == index->reader->maxDoc()) return keys;
  keys.assign(index->reader->maxDoc(), wstring());
  vector<IndexReader*> segments;
  MultiSegmentReader* several = dynamic_cast<MultiSegmentReader*>(index->reader);
  if (several)
    for (size_t i = 0; i < several->getSubReaders()->length; i++) segments.push_back((*several->getSubReaders())[i]);
  else
    segments.push_back(index->reader);
  int base = 0;
  for (IndexReader* segment : segments) {
    Term* first = _CLNEW Term(field, L"");
    TermEnum* terms = segment->terms(first);
    TermDocs* documents = segment->termDocs();
    _CLDECDELETE(first);
    do {
      Term* term = terms->term(false);
      if (!term || wcscmp(term->field(), field)) break;
      documents->seek(terms);
      while (documents->next()) keys[base + documents->doc()] += term->text();
    } while (terms->next());
    documents->close();
    _CLDELETE(documents);
    terms->close();
    _CLDELETE(terms);
    base += segment->maxDoc();
  }
  return keys;
}

// ------------------------------------------------------------------------------------------------ answers

/** JSON text in UTF-8. */
static void writeText(string& out, const wchar_t* text) {
  char escaped[8];
  out += '"';
  for (; *text; text++) {
    unsigned c = (unsigned)*text;
    if (c >= 0xD800 && c < 0xDC00 && text[1] >= 0xDC00 && text[1] < 0xE000) {
      c = 0x10000 + ((c - 0xD800) << 10) + ((unsigned)text[1] - 0xDC00);
      text++;
    }
    if (c == '"' || c == '\\') {
      out += '\\';
      out += (char)c;
    } else if (c < 0x20) {
      snprintf(escaped, sizeof escaped, "\\u%04x", c);
      out += escaped;
    } else if (c < 0x80) {
      out += (char)c;
    } else if (c < 0x800) {
      out += (char)(0xC0 | c >> 6);
      out += (char)(0x80 | (c & 63));
    } else if (c < 0x10000) {
      out += (char)(0xE0 | c >> 12);
      out += (char)(0x80 | ((c >> 6) & 63));
      out += (char)(0x80 | (c & 63));
    } else {
      out += (char)(0xF0 | c >> 18);
      out += (char)(0x80 | ((c >> 12) & 63));
      out += (char)(0x80 | ((c >> 6) & 63));
      out += (char)(0x80 | (c & 63));
    }
  }
  out += '"';
}

static void writeDocument(string& out, Document& document, float score, bool withStoredFields) {
  char number[32];
  snprintf(number, sizeof number, "{\"score\":%g", score);
  out += number;
  string tags, tagGuids;
  for (Field* field : *document.getFields()) {
    const wchar_t* name = field->name();
    const wchar_t* value = field->stringValue();
    if (!value) continue;
    bool isNumber = !wcscmp(name, L"type") || !wcscmp(name, L"version");
    bool isTag = !wcscmp(name, L"tag");
    if (isTag || !wcscmp(name, L"tagGuid")) {
      string& list = isTag ? tags : tagGuids;
      if (!list.empty()) list += ',';
      writeText(list, value);
    } else if (isNumber || withStoredFields || !wcscmp(name, L"guid")) {
      out += ',';
      writeText(out, name);
      out += ':';
      if (isNumber)
        for (; *value; value++) out += (char)*value;
      else
        writeText(out, value);
    }
  }
  if (withStoredFields && !tags.empty()) out += ",\"tag\":[" + tags + "],\"tagGuid\":[" + tagGuids + "]";
  out += '}';
}

// ------------------------------------------------------------------------------------------------ the index

static void openWriter(Index* index, bool isNew) {
  index->writer = _CLNEW IndexWriter(index->directory, true, index->analyzer, isNew);
  index->writer->setMaxFieldLength(0x7FFFFFFF);
  index->writer->setRAMBufferSizeMB(32);
  index->isDirty = true;
}
static void closeReader(Index* index) {
  if (index->searcher) {
    index->searcher->close();
    _CLDELETE(index->searcher);
  }
  if (index->reader) {
    index->reader->close();
    _CLDELETE(index->reader);
  }
  index->sortKeys.clear();
}
static void closeAll(Index* index) {
  closeReader(index);
  if (index->writer) {
    index->writer->close();
    _CLDELETE(index->writer);
  }
}
/** `IndexReader::reopen` frees a part that the new reader still uses, so a new one is opened instead. */
static void refresh(Index* index) {
  if (!index->isDirty && index->searcher) return;
  index->writer->flush();
  closeReader(index);
  index->reader = IndexReader::open(index->directory);
  index->searcher = _CLNEW IndexSearcher(index->reader);
  index->isDirty = false;
}

template <typename T, typename Work> static T guarded(T onFailure, Work work) {
  try {
    failure.clear();
    return work();
  } catch (CLuceneError& error) {
    failure = error.what();
  } catch (std::exception& error) {
    failure = error.what();
  } catch (...) {
  }
  if (failure.empty()) failure = "The search engine failed";
  return onFailure;
}

API const char* search_failure() { return failure.c_str(); }
API int search_answer_length() { return (int)answer.size(); }

/** `exact` names the fields that are kept as one word each: "a\0b\0\0". */
API Index* search_create(const wchar_t* exact) {
  return guarded((Index*)NULL, [&] {
    BooleanQuery::setMaxClauseCount(1 << 20);
    Index* index = new Index();
    index->directory = _CLNEW RAMDirectory();
    index->analyzer = _CLNEW PerFieldAnalyzerWrapper(_CLNEW WhitespaceAnalyzer());
    for (; *exact; exact += wcslen(exact) + 1) index->analyzer->addAnalyzer(exact, _CLNEW KeywordAnalyzer());
    openWriter(index, true);
    return index;
  });
}
API int search_delete(Index* index) {
  return guarded(-1, [&] {
    closeAll(index);
    index->directory->close();
    _CLDECDELETE(index->directory);
    _CLDELETE(index->analyzer);
    delete index;
    return 0;
  });
}

/** `document`: its guid, then flags, name and value of each field. */
API int search_add(Index* index, const wchar_t* document, int fields) {
  return guarded(-1, [&] {
    const wchar_t* at = document;
    auto next = [&at] {
      const wchar_t* text = at;
      at += wcslen(at) + 1;
      return text;
    };
    Term* guid = _CLNEW Term(L"guid", next());
    Document made;
    for (int i = 0; i < fields; i++) {
      int flags = (int)*at++;
      const wchar_t* name = next();
      made.add(*_CLNEW Field(name, next(), flags));
    }
    index->isDirty = true;
    index->writer->updateDocument(guid, &made);
    _CLDECDELETE(guid);
    return 0;
  });
}
API int search_remove(Index* index, const wchar_t* guid) {
  return guarded(-1, [&] {
    Term* term = _CLNEW Term(L"guid", guid);
    index->isDirty = true;
    index->writer->deleteDocuments(term);
    _CLDECDELETE(term);
    return 0;
  });
}

/**
 * Without a field to sort by the best comes first, and of equals the newest. A negative size means all. With a field to
 * tell them apart, one document is answered for each that it holds, and none for nothing.
 */
API const char* search_find(Index* index, const wchar_t* text, const wchar_t* sortField, int isFalling, const wchar_t* distinctField, int from, int size, int withStoredFields) {
  return guarded((const char*)NULL, [&] {
    refresh(index);
    PhraseParser parser(index->analyzer, index->reader);
    Query* query = parser.parse(text);
    Collector hits;
    if (query) {
      index->searcher->_search(query, NULL, &hits);
      _CLDELETE(query);
    }
    int total = (int)hits.found.size();
    if (*distinctField) {
      const vector<wstring>& keys = sortKeysOf(index, distinctField);
      std::map<wstring, std::pair<int, float>> best;
      for (const std::pair<int, float>& hit : hits.found) {
        const wstring& key = keys[hit.first];
        if (key.empty()) continue;
        auto known = best.insert(std::make_pair(key, hit)).first;
        if (hit.second > known->second.second) known->second = hit;
      }
      hits.found.clear();
      for (const auto& one : best) hits.found.push_back(one.second);
    }
    int found = (int)hits.found.size();
    int end = size < 0 || size > found - from ? found : from + size;
    if (end > from) {
      bool byScore = !*sortField;
      const vector<wstring>& keys = sortKeysOf(index, byScore ? L"updated" : sortField);
      std::partial_sort(hits.found.begin(), hits.found.begin() + end, hits.found.end(),
        [&](const std::pair<int, float>& a, const std::pair<int, float>& b) {
          if (byScore && a.second != b.second) return a.second > b.second;
          int order = keys[a.first].compare(keys[b.first]);
          return order ? (byScore || isFalling ? order > 0 : order < 0) : a.first < b.first;
        });
    }
    answer = "{\"documents\":[";
    for (int i = from; i < end; i++) {
      Document document;
      index->reader->document(hits.found[i].first, document);
      if (i > from) answer += ',';
      writeDocument(answer, document, hits.found[i].second, withStoredFields);
    }
    char numbers[80];
    snprintf(numbers, sizeof numbers, "],\"startIndex\":%d,\"totalResultCount\":%d}", from, total);
    answer += numbers;
    return answer.c_str();
  });
}

// ------------------------------------------------------------------------------------------------ files

/** [[name, length], ...]. None but `segments.gen`, which can be done without, is ever written again. */
API const char* search_files(Index* index) {
  return guarded((const char*)NULL, [&] {
    index->writer->flush();
    vector<string> names;
    index->directory->list(&names);
    answer = "[";
    for (const string& name : names) {
      if (name == "segments.gen" || name.find(".lock") != string::npos) continue;
      if (answer.size() > 1) answer += ',';
      answer += "[\"" + name + "\"," + std::to_string(index->directory->fileLength(name.c_str())) + "]";
    }
    answer += ']';
    return answer.c_str();
  });
}
API const char* search_read(Index* index, const char* name) {
  return guarded((const char*)NULL, [&] {
    answer.resize(index->directory->fileLength(name));
    IndexInput* input = ((Directory*)index->directory)->openInput(name);
    if (!answer.empty()) input->readBytes((uint8_t*)&answer[0], answer.size());
    input->close();
    _CLDELETE(input);
    return answer.data();
  });
}
/** Empties the index. Files can be put into it then; `search_open` ends that. */
API int search_reset(Index* index) {
  return guarded(-1, [&] {
    closeAll(index);
    index->directory->close();
    _CLDECDELETE(index->directory);
    index->directory = _CLNEW RAMDirectory();
    return 0;
  });
}
API int search_write(Index* index, const char* name, const uint8_t* bytes, int length) {
  return guarded(-1, [&] {
    IndexOutput* output = index->directory->createOutput(name);
    output->writeBytes(bytes, length);
    output->close();
    _CLDELETE(output);
    return 0;
  });
}
API int search_open(Index* index, int isNew) {
  return guarded(-1, [&] {
    openWriter(index, isNew);
    refresh(index);
    return 0;
  });
}
