import type {
  ChatChart,
  ChatChartState,
  ChatContext,
  ChatStepMeta,
  ContextBucket,
  ContextEntry,
} from '@/core/records/chat'

const buckets = ['chat_answers', 'chat_feedback', 'result'] as const

export function bucketOf({ contextBucket }: ChatStepMeta): ContextBucket {
  return contextBucket ?? 'chat_answers'
}

export function contextEntry(context: ChatContext, meta: ChatStepMeta): ContextEntry | undefined {
  return context[bucketOf(meta)]?.[meta.contextProperty ?? '']
}

export function contextValue(context: ChatContext, meta: ChatStepMeta) {
  return contextEntry(context, meta)?.value
}

/** The non-null values of each bucket, for comparing two contexts. */
export function givenIn(context: Partial<ChatContext>) {
  return buckets.map((bucket) =>
    Object.fromEntries(
      Object.entries(context[bucket] ?? {}).flatMap(([name, entry]) =>
        entry?.value == null ? [] : [[name, entry.value]],
      ),
    ),
  )
}

/** A step's stored error, as the server or a script reported it. */
export function contextError(context: ChatContext, meta: ChatStepMeta) {
  const value = context[bucketOf(meta)]?.[meta.errorProperty ?? '']?.value
  return (value ?? undefined) as { message?: string } | undefined
}

/** The metas of a state and all its descendants. */
function metasIn(state: ChatChartState): ChatStepMeta[] {
  return [
    ...(state.meta ? [state.meta] : []),
    ...Object.values(state.states ?? {}).flatMap((inner) => metasIn(inner)),
  ]
}

/** The initial context: the stored answers, and a null entry for every other question. */
export function startingContext(chart: ChatChart, stored: Partial<ChatContext>): ChatContext {
  const questions = Object.values(chart.states).flatMap((state) => metasIn(state))
  const empty = questions
    .filter((meta) => meta.contextProperty && bucketOf(meta) === 'chat_answers')
    .map((meta) => [meta.contextProperty, { dataType: meta.dataType, value: null }])
  const dropped = Object.values(chart.states)
    .filter(({ meta }) => stored.status === 1 && meta?.eject && bucketOf(meta) === 'chat_answers')
    .map(({ meta }) => meta?.contextProperty)
  const kept = Object.entries(stored.chat_answers ?? {}).filter(([name]) => !dropped.includes(name))
  return {
    chatid: '',
    instanceid: '',
    feedback_required: null,
    ...stored,
    related_reservation: stored.related_reservation || null,
    chat_answers: { ...Object.fromEntries(empty), ...Object.fromEntries(kept) },
    chat_feedback: stored.chat_feedback ?? {},
    result: stored.result ?? {},
  }
}

/** The context after a rewind to `step`: its answer and all later ones are cleared. */
export function contextBefore(chart: ChatChart, context: ChatContext, step: string): ChatContext {
  const keys = Object.keys(chart.states)
  const later = keys.slice(keys.indexOf(step))
  const forgotten = later.flatMap((key) => {
    const keeps = key === step && chart.states[key]?.meta?.preserveOnRewind
    return metasIn(chart.states[key] ?? {}).flatMap((meta) => [
      ...(meta.contextProperty && !keeps ? [[bucketOf(meta), meta.contextProperty]] : []),
      ...(meta.errorProperty ? [[bucketOf(meta), meta.errorProperty]] : []),
    ])
  })
  const rewound: ChatContext = { ...context }
  for (const bucket of buckets) {
    const names = forgotten.filter(([place]) => place === bucket).map(([, name]) => name)
    rewound[bucket] = Object.fromEntries(
      Object.entries(context[bucket]).map(([name, entry]) => [
        name,
        names.includes(name) ? { ...entry, value: null } : entry,
      ]),
    )
  }
  return rewound
}
