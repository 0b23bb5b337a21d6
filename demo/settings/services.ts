import { ADMINISTRATORS } from '../people/people'

/** Kinds of service, which decide their icons and what they do. */
export const SERVICE = {
  videoCall: 1,
  catering: 2,
  equipment: 3,
  layout: 6,
  approval: 7,
} as const

const servicetypes = [
  { Key: SERVICE.videoCall, Value: 'Video calls' },
  { Key: SERVICE.catering, Value: 'Catering' },
  { Key: SERVICE.equipment, Value: 'Equipment' },
  { Key: SERVICE.layout, Value: 'Room layout' },
  { Key: SERVICE.approval, Value: 'Approval' },
]

export const currencies = [
  { currencyid: 1, symbol: '£' },
  { currencyid: 2, symbol: '$' },
]

export interface Service {
  id: number
  name: string
  description: string
  servicetype: number
  /** The user groups that look after it. */
  groups: number[]
  preparationTime: number
  cleanupTime: number
  treatasorder?: boolean
  specifictimesallowed?: boolean
  /** Categories of places that offer it; everywhere when there are none. */
  offers?: 'refreshments' | 'videoConferencing'
  itemCategories?: { servicecategoryid: number; parentid: number; name: string }[]
  items?: Item[]
}

interface Item {
  serviceitemid: number
  servicecategoryid: number
  name: string
  description: string
  options: {
    serviceitemoptionid: number
    name: string
    unitcost: number
    quantityallowed: number
  }[]
  /** The rule that the number of units follows: at least, exactly, at most, or in servings of. */
  rule?: { option: 1 | 2 | 3 | 4; units: number }
}

export const services: Service[] = [
  {
    id: 1,
    name: 'Video call',
    description: 'A link for everybody who isn’t in the room.',
    servicetype: SERVICE.videoCall,
    groups: [],
    preparationTime: 0,
    cleanupTime: 0,
  },
  {
    id: 2,
    name: 'Catering',
    description: 'Greenlight Catering brings it to the room. Please order a day ahead.',
    servicetype: SERVICE.catering,
    groups: [],
    preparationTime: 10,
    cleanupTime: 10,
    treatasorder: true,
    specifictimesallowed: true,
    offers: 'refreshments',
    itemCategories: [
      { servicecategoryid: 1, parentid: 0, name: 'Drinks' },
      { servicecategoryid: 2, parentid: 0, name: 'Food' },
      { servicecategoryid: 3, parentid: 2, name: 'Lunch' },
    ],
    items: [
      item(1, 1, 'Coffee and tea', 'Filter coffee, black and herbal tea, oat and cow’s milk.', [
        ['Small pot, 5 cups', 6.5, 10],
        ['Large pot, 12 cups', 14, 10],
      ]),
      item(2, 1, 'Water', 'Still and sparkling, in glass bottles.', [['Bottle', 2.2, 40]]),
      item(
        3,
        2,
        'Pastries',
        'Baked in the morning.',
        [
          ['Croissant', 2.8, 60],
          ['Vegan cinnamon bun', 3.1, 60],
        ],
        { option: 1, units: 4 },
      ),
      item(4, 3, 'Sandwich platter', 'Ten halves each.', [
        ['Mixed', 32, 10],
        ['Vegetarian', 29.5, 10],
        ['Vegan, gluten-free', 34, 10],
      ]),
      item(5, 3, 'Soup of the day', 'With bread, from noon.', [['Bowl', 5.4, 40]], {
        option: 4,
        units: 2,
      }),
    ],
  },
  {
    id: 3,
    name: 'Recording',
    description: 'Camera and microphones, with somebody who works them.',
    servicetype: SERVICE.equipment,
    groups: [],
    preparationTime: 20,
    cleanupTime: 10,
  },
  {
    id: 4,
    name: 'Theatre seating',
    description: 'Rows of chairs instead of tables.',
    servicetype: SERVICE.layout,
    groups: [],
    preparationTime: 30,
    cleanupTime: 30,
  },
  {
    id: 5,
    name: 'Evening opening',
    description: 'The building stays open after eight. Facilities have to agree.',
    servicetype: SERVICE.approval,
    groups: [ADMINISTRATORS],
    preparationTime: 0,
    cleanupTime: 0,
  },
]

function item(
  serviceitemid: number,
  servicecategoryid: number,
  name: string,
  description: string,
  options: [name: string, unitcost: number, quantityallowed: number][],
  rule?: Item['rule'],
): Item {
  return {
    serviceitemid,
    servicecategoryid,
    name,
    description,
    rule,
    options: options.map(([name, unitcost, quantityallowed], index) => {
      return { serviceitemoptionid: serviceitemid * 10 + index, name, unitcost, quantityallowed }
    }),
  }
}

/** The services as the server lists them; `placesWith` tells which places offer something. */
export function listServices(placesWith: (field: string) => number[]) {
  return services.map(({ items = [], itemCategories = [], offers, ...service }) => ({
    ...service,
    servicecode: `S${service.id}`,
    servicetypes,
    servicetypetext: servicetypes.find(({ Key }) => Key === service.servicetype)?.Value,
    treatasorder: !!service.treatasorder,
    specifictimesallowed: !!service.specifictimesallowed,
    leadTime: 0,
    cleanupLead: 0,
    parentservicetype: service.servicetype,
    locations: offers ? placesWith(offers) : [],
    categories: [],
    itemCategories,
    items: items.map(({ rule, options, ...item }) => ({
      ...item,
      serviceid: service.id,
      enabled: true,
      multiselection: rule?.units ?? 0,
      multiselectionoptions: rule?.option ?? 1,
      unitcostoverride: 0,
      currencyidoverride: 1,
      unitcostoverrideoptions: 0,
      options: options.map((option) => ({ ...option, currencyid: 1 })),
      images: [],
    })),
  }))
}
