import { expect, test } from 'vitest'
import { freeBusyRequests } from './freeBusyRequests'

const at = (time: string) => new Date(`2027-03-01T${time}`)
const [host, guest, other] = [1, 2, 3]
const booked = { userIds: [host, guest], startDate: at('10:00'), endDate: at('11:00') }

test.for([
  { change: 'nothing', from: '10:00', to: '11:00', asked: [] },
  { change: 'later', from: '10:30', to: '11:30', asked: ['1,2 from 11:00 to 11:30'] },
  { change: 'earlier', from: '09:30', to: '10:30', asked: ['1,2 from 09:30 to 10:00'] },
  { change: 'a longer end', from: '10:00', to: '12:00', asked: ['1,2 from 11:00 to 12:00'] },
  {
    change: 'longer at both ends',
    from: '09:00',
    to: '11:15',
    asked: ['1,2 from 09:00 to 10:00', '1,2 from 11:00 to 11:15'],
  },
  { change: 'shorter', from: '10:15', to: '10:45', asked: [] },
  { change: 'right after it', from: '11:00', to: '12:00', asked: ['1,2 from 11:00 to 12:00'] },
  { change: 'another day', from: '10:00', to: '11:00', day: 2, asked: ['1,2 from 10:00 to 11:00'] },
  {
    change: 'a new guest',
    people: [host, other],
    from: '10:00',
    to: '11:00',
    asked: ['3 from 10:00 to 11:00'],
  },
  {
    change: 'later with a new guest',
    people: [other, guest, host],
    from: '10:30',
    to: '11:30',
    asked: ['3 from 10:30 to 11:30', '2,1 from 11:00 to 11:30'],
  },
])(
  '$change: calendars are asked only for what a meeting from 10 to 11 doesn’t fill itself',
  ({ people = [host, guest], from, to, day = 1, asked }) => {
    const onDay = (time: string) => new Date(at(time).setDate(day))
    const requests = freeBusyRequests({
      userIds: people,
      startDate: onDay(from),
      endDate: onDay(to),
      isEnabled: true,
      booked,
    })
    const time = (text: string) => text.slice(11, 16)
    expect(
      requests.map((each) => `${each.userids} from ${time(each.datefrom)} to ${time(each.dateto)}`),
    ).toEqual(asked)
    expect(requests.every(({ datefrom }) => Number(datefrom.slice(8, 10)) === day)).toBe(true)
  },
)
