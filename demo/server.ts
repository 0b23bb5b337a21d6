export interface DemoServer {
  /** Answers one request as the booking server would. */
  fetch: (request: Request) => Promise<Response>
}

/** The demo organisation's booking server, with its data in memory. */
export function createDemoServer(): DemoServer {
  return {
    fetch: async (request) =>
      Response.json(
        { type: 'NotFound', message: `Unknown address ${new URL(request.url).pathname}` },
        { status: 404 },
      ),
  }
}
