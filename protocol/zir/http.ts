/** Plain HTTP as both programs offer it; any status is an answer. */
import type { Trace } from '../../core/trace';

const RestMethods = ['GET', 'POST', 'PUT', 'PATCH', 'DELETE', 'HEAD'] as const;
type RestMethod = (typeof RestMethods)[number];
export const isRestMethod = (text: string): text is RestMethod =>
  (RestMethods as readonly string[]).includes(text);

export interface HttpClientRequest {
  method: RestMethod;
  url: string;
  /** Follows the address. */
  path?: string;
  headers?: Record<string, string>;
  body?: string;
}
export interface HttpClientAnswer {
  status: number;
  statusText: string;
  result: string;
  headers: Record<string, string>;
}
export interface HttpClient {
  request(trc: Trace, request: HttpClientRequest): Promise<HttpClientAnswer>;
}
