import type { ReportDefinition, RunnableLayer } from '@/core/records/administratorScript'

/** Whom the organisation has just hired: somebody else than those who mostly sign in here. */
const NEWCOMER = 4

const userid = { id: 'userid', defaultvalue: 'vx3.loginService.userid' }

/** What administrators let run at the start, with the mistakes that they make. */
export const reports: ReportDefinition[] = [
  {
    guid: 'last-visit',
    name: 'Remember the last visit',
    execorder: 1,
    parameters: [userid, { id: 'today', defaultvalue: 'vx3.dateFunctions.date(new Date())' }],
    dataloadercode: `//startup
const { request, requestOptionDefaults } = fns.network
const services = await request('/Services/ServicesWS.svc/GetAllServices', requestOptionDefaults('POST', {}))
fns.runtime.exec({ services: services.length })`,
    sections: [
      {
        sourcecode: `const { userprofile } = await require('base_helpers')
const visit = { day: layer_params.today, services: data.services }
const last = await userprofile.getValue('lastVisit')
if (last?.day !== visit.day) await userprofile.setKey('lastVisit', visit)
fns.runtime.exec(visit)`,
      },
    ],
  },
  {
    guid: 'unfinished',
    name: 'Somebody’s first try',
    execorder: 2,
    dataloadercode: `//startup
const greeting = 'Hello
fns.runtime.exec(greeting)`,
  },
  {
    guid: 'newcomer',
    name: 'Greet newcomers',
    execorder: 3,
    parameters: [userid],
    dataloadercode: `//startup
fns.runtime.exec()`,
    sections: [
      {
        sourcecode: `const { chat, userprofile } = await require('base_helpers')
if (layer_params.userid === ${NEWCOMER} && !(await userprofile.getValue('greeted'))) {
  await userprofile.setKey('greeted', true)
  await chat.requestLaunchPromise('plan-my-week')
}
fns.runtime.exec()`,
      },
    ],
  },
  {
    guid: 'endless',
    name: 'Wait for something that never comes',
    execorder: 4,
    dataloadercode: `//startup
await new Promise(() => {})`,
  },
  {
    guid: 'last',
    name: 'Tell that all is done',
    execorder: 5,
    dataloadercode: `//startup
console.log('All layers have run')
fns.runtime.exec()`,
  },
]

/** One of them names a report that was deleted. */
export const layers = ['last-visit', 'deleted', 'unfinished', 'newcomer', 'endless', 'last'].map(
  (guid): RunnableLayer => ({ guid, layertype: 3, sourceid: guid, visible: true, enabled: true }),
)
