import type { ReportDefinition, RunnableLayer } from '@/core/records/administratorScript'
import { ruleId } from './rules'

/** The id of a newly hired user, who is none of the three usual demo logins. */
const NEWCOMER = 4

const userid = { id: 'userid', defaultvalue: 'vx3.loginService.userid' }

/**
 * Draws rings around the places that the data loader returns. They shrink with the plan, so that
 * none overlaps the next desk.
 */
function rings(colour: string) {
  return {
    sourcecode: `var stroke = new ol.Stroke({ color: '${colour}', width: 2 })
function style(feature, resolution) {
  var radius = Math.min(17, 30 / resolution)
  return new ol.Style({ image: new ol.CircleStyle({ radius: radius, stroke: stroke }) })
}
resolve(dataloader_data.filter(function (id) { return features[id] }).map(function (id) {
  var ring = features[id].clone()
  ring.setStyle(style)
  return ring
}))`,
  }
}

/** Administrators' scripts for start-up and for floor plans. Some are faulty on purpose. */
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
  await chat.requestLaunchPromise('find-a-desk')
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
  {
    guid: 'standing-desks',
    name: 'Standing desks',
    parameters: [{ id: 'standing', defaultvalue: '1' }],
    dataloadercode: `//openlayers
resolve(locations_data.filter(function (place) {
  return place && (place.fields || []).some(function (field) {
    return field.fieldname === 'equipment' && field.value & parameters_data.standing
  })
}).map(function (place) { return place.id }))`,
    sections: [rings('#4a7fb5')],
  },
  {
    guid: 'find-a-colleague',
    name: 'Find a colleague',
    dataloadercode: `//openlayers
resolve([])`,
    sections: [rings('#d0498a')],
  },
]

/** One of them names a report that was deleted. */
const reportLayers = ['last-visit', 'deleted', 'unfinished', 'newcomer', 'endless', 'last']

/** Where layers show: on floor plans, and (2) in the search for places. */
const platforms = [1, 2, 4]

export const layers: RunnableLayer[] = [
  ...[...reportLayers, 'standing-desks', 'find-a-colleague'].map((guid) => ({
    guid,
    name: reports.find((report) => report.guid === guid)?.name,
    parameters: reports.find((report) => report.guid === guid)?.parameters,
    layertype: 3,
    sourceid: guid,
    // This layer marks places on every plan, so it is off by default.
    visible: guid !== 'standing-desks',
    enabled: true,
    platforms,
    nodatamsg: guid === 'find-a-colleague' ? 'They have no place at that time.' : undefined,
  })),
  {
    guid: 'long-events',
    name: 'Halls for long events',
    layertype: 2,
    sourceid: ruleId('The halls are for long events'),
    visible: false,
    enabled: true,
    platforms,
  },
  {
    guid: 'fresh-paint',
    name: 'Fresh paint',
    layertype: 2,
    sourceid: ruleId('Fresh paint'),
    visible: false,
    enabled: true,
    platforms,
    nodatamsg: 'Nobody is painting here.',
  },
]
