/*
 * Defines three GraphQL searches for notes by attachment: images, PDF or office files, and audio.
 * Each takes $maxResults as the limit on the ids it fetches, while totalResultCount is requested
 * beside them.
 */
import { gql } from '../../data';

export const homeSearchExImageNotesQuery = gql(`query ($maxResults: Int!) {
  SearchEx(
    query: { searchStr: "contains:fileImage" }
    param: { resultSpec: [{ type: NOTE, textSearchField: ALL, sort: CREATED, maxResults: $maxResults }] }
  ) { results { totalResultCount results { id } } }
}`);
/**
 * With "any:" a note matches if it has either kind of file; without it, both would be required.
 */
export const homeSearchExDocumentNotesQuery = gql(`query ($maxResults: Int!) {
  SearchEx(
    query: { searchStr: "any: contains:filePdf contains:fileOffice" }
    param: { resultSpec: [{ type: NOTE, textSearchField: ALL, sort: CREATED, maxResults: $maxResults }] }
  ) { results { totalResultCount results { id } } }
}`);
export const homeSearchExAudioNotesQuery = gql(`query ($maxResults: Int!) {
  SearchEx(
    query: { searchStr: "contains:fileAudio" }
    param: { resultSpec: [{ type: NOTE, textSearchField: ALL, sort: CREATED, maxResults: $maxResults }] }
  ) { results { totalResultCount results { id } } }
}`);
