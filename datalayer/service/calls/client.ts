import type { Http } from '../../../host/types';
import { mend } from '../../../protocol/service';
import { CHANGE_HEADER, readReply, writeCall } from '../../../protocol/thrift/call';
import { ProtocolError } from '../../../protocol/thrift/codec';
import type { MethodDef, ServiceDef } from '../../../protocol/thrift/types';
import { HTTPException, NetworkException, TransportException } from './failures';

/** Sends a message to the service and returns its answer. */
export interface ThriftProtocol {
  send(message: Uint8Array, withCookies: boolean, isRepeatable: boolean): Promise<Uint8Array>;
}

export const httpProtocol =
  (http: Http) =>
  (url: string, change?: string, timeout?: number): ThriftProtocol => ({
    async send(message, withCookies, isRepeatable) {
      const response = await http
        .request({
          method: 'POST',
          url,
          headers: {
            'Content-Type': 'application/x-thrift',
            Accept: 'application/x-thrift',
            ...(change && { [CHANGE_HEADER]: change }),
          },
          body: message,
          // The service recognises a change by its name.
          isRepeatable: isRepeatable || change !== undefined,
          withCredentials: withCookies,
          ...(timeout && { timeout }),
        })
        .catch((error: Error) => {
          throw new TransportException('No answer', new NetworkException(error.message, url));
        });
      if (response.status !== 200)
        throw new TransportException(
          `HTTP ${response.status}`,
          new HTTPException(response.statusText, url, response.status, response.headers),
        );
      return response.body;
    },
  });

/**
 * Calls that may be repeated: those that only read, create something from a seed, or change only the state that they
 * name.
 */
const REPEATABLE =
  /^(?:get|find|list|has|check|authenticateTo)[A-Z]|^create(?:Note|Notebook|Tag|Search)$|IfUsnMatches$/;

/** Calls the methods of one store at one address. */
export class ThriftClient {
  private readonly def: ServiceDef;
  private readonly protocol: ThriftProtocol;
  private sequence = 0;

  constructor(def: ServiceDef, protocol: ThriftProtocol) {
    this.def = def;
    this.protocol = protocol;
  }

  private method(name: string): MethodDef {
    const method = this.def[name];
    if (!method) throw new Error(`Unknown call ${name}`);
    return method;
  }
  argumentNames(name: string): string[] {
    return Object.keys(this.method(name).args);
  }

  async call(name: string, given: readonly unknown[]): Promise<unknown> {
    const method = this.method(name);
    const args = Object.fromEntries(Object.keys(method.args).map((arg, i) => [arg, given[i]]));
    const message = writeCall(name, method, this.sequence++, args);
    // With an empty token, the browser's cookies say who is calling.
    const reply = await this.protocol.send(message, args.authenticationToken === '', REPEATABLE.test(name));
    try {
      const answer = readReply(name, method, reply);
      if (method.result) mend(method.result, answer);
      return answer;
    } catch (error) {
      if (error instanceof ProtocolError || error instanceof RangeError || error instanceof TypeError)
        throw new Error(`Unable to receive ${name}: ${error.message}`);
      throw error;
    }
  }
}
