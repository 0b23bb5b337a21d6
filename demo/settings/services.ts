/*
 * Describes the services that can be added to a booking, from video calls to catering, and lists
 * them in the shape that the client expects. The data is written in a compact form: optional
 * members are left out, and `item` turns short tuples into priced options with ids. `listServices`
 * then fills in the defaults, splits the rule and price pairs into separate members and replaces
 * the `offers` field with the ids of matching places. The constants taken from `SELECTION_RULES`
 * and `COST_OPTIONS` have to stand above `services`, which uses them while the module loads.
 */
import { COST_OPTIONS, SELECTION_RULES } from '../../src/core/records/reservations/service'
import { ADMINISTRATORS } from '../people/people'
import { dishes } from './dishes'

/**
 * How the quantity in an item's `rule` is meant. The pastries, for example, use `[AT_LEAST, 4]`
 * and the set lunch `[EXACTLY, 4]`.
 */
const { AT_LEAST, EXACTLY, AT_MOST, SERVINGS } = SELECTION_RULES
/**
 * How the amount in an item's `price` is meant. `OPTION` is what `listServices` falls back on for
 * an item without a `price`.
 */
const { OPTION, MINIMUM, VALUE, MAXIMUM, NO_PRICE } = COST_OPTIONS

/** Kinds of service, which decide their icons and what they do. */
export const SERVICE = {
  videoCall: 1,
  catering: 2,
  equipment: 3,
  layout: 6,
  approval: 7,
} as const

/**
 * `listServices` attaches the whole list to each service and also looks up the service's own label
 * in it. A kind added to `SERVICE` but not here would have an undefined `servicetypetext`.
 */
const servicetypes = [
  { Key: SERVICE.videoCall, Value: 'Video calls' },
  { Key: SERVICE.catering, Value: 'Catering' },
  { Key: SERVICE.equipment, Value: 'Equipment' },
  { Key: SERVICE.layout, Value: 'Room layout' },
  { Key: SERVICE.approval, Value: 'Approval' },
]

/**
 * Currency 1 is the default for items, both in `item` and in `listServices`, so its id can't
 * change without changing those two.
 */
export const currencies = [
  { currencyid: 1, symbol: '£' },
  { currencyid: 2, symbol: '$' },
]

/**
 * The compact form in which services are written down here. `listServices` turns missing flags
 * into false and missing lists into empty ones, so the client gets them in full.
 */
export interface Service {
  /**
   * Also makes up the `servicecode`, such as `S2`. Catering has the number 2 both here and as its
   * kind, and the lunch rule in `rules.ts` repeats that number in its script.
   */
  id: number
  name: string
  description: string
  /**
   * One of the values of `SERVICE`.
   */
  servicetype: number
  /** The user groups that look after it. */
  groups: number[]
  preparationTime: number
  cleanupTime: number
  treatasorder?: boolean
  specifictimesallowed?: boolean
  /** The place field that a place needs to offer this service; undefined for all places. */
  offers?: 'refreshments' | 'videoConferencing'
  /** Categories of reservations that can have it; all when there are none. */
  categories?: number[]
  /**
   * A `parentid` of 0 marks a top category. Lunch has parent 2 and so belongs under Food.
   */
  itemCategories?: { servicecategoryid: number; parentid: number; name: string }[]
  items?: Item[]
}

/**
 * What `item` returns: nearly the client's shape, except for `more`, which `listServices` takes
 * apart.
 */
interface Item {
  /**
   * Has to be unique across items, because the option ids are derived from it.
   */
  serviceitemid: number
  servicecategoryid: number
  name: string
  description: string
  options: {
    serviceitemoptionid: number
    name: string
    unitcost: number
    currencyid: number
    quantityallowed: number
  }[]
  /**
   * Kept apart from the other members so that `listServices` can leave it out of its result.
   */
  more: ItemRules
}

/**
 * What sets an item apart from a plain one. Each member can be left out: no `rule` counts as at
 * least 0, which demands nothing, and no `price` leaves the cost to the options.
 */
interface ItemRules {
  /** One of `SELECTION_RULES`, and the quantity that it refers to. */
  rule?: [rule: number, units: number]
  /** One of `COST_OPTIONS`, and the amount that it refers to. */
  price?: [rule: number, amount: number]
  /**
   * Applies to the options as well as to the price override; 1 when left out. Only the bagels set
   * it, to 2 for dollars.
   */
  currencyid?: number
  pictures?: string[]
}

/**
 * `item` can be called in here although it is defined further down, because function declarations
 * are hoisted.
 */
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
      item(
        1,
        1,
        'Coffee and tea',
        'Filter coffee, black and herbal tea, oat and cow’s milk.',
        [
          ['Small pot, 5 cups', 6.5, 10],
          ['Large pot, 12 cups', 14, 10],
        ],
        { pictures: [dishes.coffee] },
      ),
      item(2, 1, 'Water', 'Still and sparkling, in glass bottles.', [['Bottle', 2.2, 40]]),
      item(3, 1, 'Tap water', 'Carafes and glasses, on the house.', [['Carafe', 0, 10]], {
        price: [NO_PRICE, 0],
      }),
      item(
        4,
        2,
        'Pastries',
        'Baked in the morning. The bakery brings them for £15 or more.',
        [
          ['Croissant', 2.8, 60],
          ['Vegan cinnamon bun', 3.1, 60],
        ],
        { rule: [AT_LEAST, 4], price: [MINIMUM, 15] },
      ),
      item(
        5,
        2,
        'Fruit basket',
        'Seasonal, for about eight. Two at most.',
        [
          ['Apples and pears', 18, 2],
          ['Mixed', 24, 2],
        ],
        { rule: [AT_MOST, 2], price: [MAXIMUM, 40], pictures: [dishes.fruit] },
      ),
      item(
        6,
        3,
        'Sandwich platter',
        'Ten halves each.',
        [
          ['Mixed', 32, 10],
          ['Vegetarian', 29.5, 10],
          ['Vegan, gluten-free', 34, 10],
        ],
        { pictures: [dishes.lunch, dishes.fruit] },
      ),
      item(
        7,
        3,
        'Set lunch for four',
        'Four bowls, as you like them.',
        [
          ['Lentils', 0, 4],
          ['Chicken', 0, 4],
        ],
        { rule: [EXACTLY, 4], price: [VALUE, 9.5] },
      ),
      item(
        8,
        3,
        'Soup of the day',
        'With bread, from noon. A pot holds two.',
        [['Bowl', 5.4, 40]],
        {
          rule: [SERVINGS, 2],
        },
      ),
      item(
        9,
        3,
        'Bagels from New York',
        'Flown in, and paid for in dollars.',
        [['Box of six', 21, 5]],
        { currencyid: 2 },
      ),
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
  {
    id: 6,
    name: 'Pin boards and markers',
    description: 'Three boards, paper, and pens that write.',
    servicetype: SERVICE.equipment,
    groups: [],
    preparationTime: 10,
    cleanupTime: 0,
    categories: [1],
  },
]

/**
 * Takes its arguments by position to keep the menu above short. Options are tuples of name, unit
 * cost and allowed quantity, in that order; swapping the last two would still compile, as both are
 * numbers.
 */
function item(
  serviceitemid: number,
  servicecategoryid: number,
  name: string,
  description: string,
  options: [name: string, unitcost: number, quantityallowed: number][],
  more: ItemRules = {},
): Item {
  // Option ids are the item's id times ten plus the position: the pastries, item 4, have 40 for
  // the croissant and 41 for the bun. That leaves room for ten options per item, as an eleventh
  // would get 50, the id of the first fruit basket.
  return {
    serviceitemid,
    servicecategoryid,
    name,
    description,
    more,
    options: options.map(([name, unitcost, quantityallowed], index) => ({
      serviceitemoptionid: serviceitemid * 10 + index,
      name,
      unitcost,
      currencyid: more.currencyid ?? 1,
      quantityallowed,
    })),
  }
}

/** The services as the server lists them; `placesWith` tells which places offer something. */
export function listServices(placesWith: (field: string) => number[]) {
  // `offers` is taken out here because the client gets `locations` instead. A service without it
  // has an empty `locations`, which stands for all places. `items` and `itemCategories` default to
  // empty lists, so services other than catering need no special case.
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
    categories: service.categories ?? [],
    itemCategories,
    items: items.map(({ more, ...item }) => {
      // The pair is split into its kind and its number: the soup's `[SERVINGS, 2]` becomes
      // `multiselectionoptions` SERVINGS and `multiselection` 2.
      const [multiselectionoptions, multiselection] = more.rule ?? [AT_LEAST, 0]
      // Split in the same way: the pastries get `unitcostoverrideoptions` MINIMUM and
      // `unitcostoverride` 15. For the set lunch, whose bowls cost 0 each, the amount of 9.5 comes
      // from here alone.
      const [unitcostoverrideoptions, unitcostoverride] = more.price ?? [OPTION, 0]
      // `more` has already been separated from `item`, so it doesn't end up in the result. Each
      // picture serves as its own thumbnail, and an item without pictures gets an empty list.
      return {
        ...item,
        serviceid: service.id,
        enabled: true,
        multiselection,
        multiselectionoptions,
        unitcostoverride,
        currencyidoverride: more.currencyid ?? 1,
        unitcostoverrideoptions,
        images: more.pictures?.map((image) => ({ thumbnail: image, image })) ?? [],
      }
    }),
  }))
}
