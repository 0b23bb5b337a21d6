/** The organisation's own names and chat texts, by their English wording. */
const translations: Record<string, Record<string, string | undefined> | undefined> = {
  Morning: { de: 'Vormittag', ar: 'صباحًا' },
  Afternoon: { de: 'Nachmittag', ar: 'بعد الظهر' },
  Desks: { de: 'Tische', ar: 'المكاتب' },
  'Book a desk for the day or half of it': {
    de: 'Buche einen Platz, ganz- oder halbtags',
    ar: 'احجز مكتبًا ليوم أو لنصف يوم',
  },
  'Meeting rooms': { de: 'Meetingräume', ar: 'غرف الاجتماعات' },
  'Book a room for a meeting or an event': {
    de: 'Buche einen Raum für Meeting oder Event',
    ar: 'احجز غرفة لاجتماع أو فعالية',
  },
  Parking: { de: 'Parkplätze', ar: 'المواقف' },
  'Book a bay in the Quay car park': {
    de: 'Buche einen Platz im Quay car park',
    ar: 'احجز مكانًا في Quay car park',
  },
  'Pool cars': { de: 'Poolwagen', ar: 'السيارات المشتركة' },
  'Book a car, charged and ready': {
    de: 'Buche ein Auto, geladen und bereit',
    ar: 'احجز سيارة مشحونة وجاهزة',
  },
  'Private rooms': { de: 'Einzelräume', ar: 'الغرف الخاصة' },
  'Book an office or the wellbeing room': {
    de: 'Buche ein Büro oder den Ruheraum',
    ar: 'احجز مكتبًا خاصًا أو غرفة الراحة',
  },
  'Hello! I’ll find a desk for you.': {
    de: 'Hallo! Ich suche dir einen Schreibtisch.',
    ar: 'مرحبًا! سأبحث لك عن مكتب.',
  },
  'Hello! I’ll find a room for you.': {
    de: 'Hallo! Ich suche dir einen Raum.',
    ar: 'مرحبًا! سأبحث لك عن غرفة.',
  },
  'Which day?': { de: 'An welchem Tag?', ar: 'في أي يوم؟' },
  Tomorrow: { de: 'Morgen', ar: 'غدًا' },
  'Another day': { de: 'An einem anderen Tag', ar: 'يوم آخر' },
  'Any day of a week': { de: 'Irgendwann in einer Woche', ar: 'أي يوم في أسبوع' },
  'Who do you want to be near?': {
    de: 'In wessen Nähe möchtest du sein?',
    ar: 'بالقرب ممن تريد أن تكون؟',
  },
  'Find somebody else': { de: 'Jemand anderen suchen', ar: 'ابحث عن شخص آخر' },
  Anyone: { de: 'Egal wer', ar: 'أي شخص' },
  'Which building suits you?': { de: 'Welches Gebäude passt dir?', ar: 'أي مبنى يناسبك؟' },
  'Find another building': { de: 'Anderes Gebäude suchen', ar: 'ابحث عن مبنى آخر' },
  Anywhere: { de: 'Egal wo', ar: 'أي مكان' },
  'Do you have a room in mind?': {
    de: 'Denkst du an einen bestimmten Raum?',
    ar: 'هل تفكر في غرفة معينة؟',
  },
  'Choose several': { de: 'Mehrere wählen', ar: 'اختر عدة غرف' },
  'Any room': { de: 'Beliebiger Raum', ar: 'أي غرفة' },
  'Let’s see what is free.': { de: 'Mal sehen, was frei ist.', ar: 'لنرَ ما هو متاح.' },
  'Start again': { de: 'Neu beginnen', ar: 'ابدأ من جديد' },
  'Any visitors, or a cost centre?': {
    de: 'Gibt es Gäste oder eine Kostenstelle?',
    ar: 'هل هناك زوار أو مركز تكلفة؟',
  },
  'Add details': { de: 'Angaben ergänzen', ar: 'أضف التفاصيل' },
  'Nothing to add': { de: 'Keine Angaben', ar: 'لا شيء لإضافته' },
  'Shall I book it?': { de: 'Soll ich buchen?', ar: 'هل أحجز؟' },
  'Book it': { de: 'Buchen', ar: 'احجز' },
  'I’m booking your desk.': { de: 'Ich buche deinen Schreibtisch.', ar: 'أحجز مكتبك الآن.' },
  'I’m booking your room.': { de: 'Ich buche deinen Raum.', ar: 'أحجز غرفتك الآن.' },
  'How did I do?': { de: 'Wie zufrieden bist du mit mir?', ar: 'كيف كان أدائي؟' },
  'Tell us a little more': { de: 'Erzähl uns etwas mehr', ar: 'أخبرنا بالمزيد' },
  Send: { de: 'Senden', ar: 'إرسال' },
  'See you there!': { de: 'Bis dann!', ar: 'نراك هناك!' },
  'Which booking is it about?': { de: 'Um welche Buchung geht es?', ar: 'أي حجز تقصد؟' },
  'You have no bookings that you could change.': {
    de: 'Du hast keine Buchungen, die du ändern könntest.',
    ar: 'ليست لديك حجوزات يمكن تغييرها.',
  },
  'Here is where you can change it.': {
    de: 'Hier kannst du sie ändern.',
    ar: 'يمكنك تغييره من هنا.',
  },
  'Change the booking': { de: 'Buchung ändern', ar: 'غيّر الحجز' },
  'Look at it': { de: 'Buchung ansehen', ar: 'اعرضه' },
  'Book another one like it': { de: 'Noch einmal so buchen', ar: 'احجز مثله' },
  'The house rules': { de: 'Die Hausordnung', ar: 'قواعد المبنى' },
  'Until next time.': { de: 'Bis zum nächsten Mal.', ar: 'إلى اللقاء.' },
  'You often meet': { de: 'Ihr trefft euch oft', ar: 'تلتقيان كثيرًا' },
  'You belong to it': { de: 'Du gehörst dazu', ar: 'أنت عضو فيها' },
  'You mostly work here': { de: 'Hier arbeitest du meistens', ar: 'تعمل هنا غالبًا' },
  'Has free desks': { de: 'Hat freie Schreibtische', ar: 'فيه مكاتب متاحة' },
  'Has free rooms': { de: 'Hat freie Räume', ar: 'فيه غرف متاحة' },
  'Free at that time': { de: 'Zu der Zeit frei', ar: 'متاحة في ذلك الوقت' },
  'Cost centre': { de: 'Kostenstelle', ar: 'مركز التكلفة' },
  'Who pays for catering and cars': {
    de: 'Wer Bewirtung und Autos bezahlt',
    ar: 'من يدفع تكاليف الضيافة والسيارات',
  },
  Visitors: { de: 'Gäste', ar: 'الزوار' },
  'People who need a badge at the reception': {
    de: 'Wer am Empfang einen Ausweis braucht',
    ar: 'من يحتاج إلى بطاقة في الاستقبال',
  },
  'Room ready by': { de: 'Raum bereit bis', ar: 'الغرفة جاهزة بحلول' },
  'When your own equipment arrives': {
    de: 'Wann deine eigene Technik ankommt',
    ar: 'موعد وصول معداتك',
  },
  'Number plate': { de: 'Kennzeichen', ar: 'رقم اللوحة' },
  'So that the barrier opens': { de: 'Damit sich die Schranke öffnet', ar: 'لكي يُفتح الحاجز' },
}

/** The members of forms, charts and offers that are shown to the user. */
const WORDED = /^(name|menu|hint|label|reason|placeholder|textString|optionsString|buttonText)$/

/** A copy of plain data with its words translated. What has no translation stays in English. */
export function inLanguage<Data>(data: Data, language: string): Data {
  // Serialising first makes the result a deep copy, so the shared constants keep their English
  // texts. The reviver then sees each value with its key, and only values under a `WORDED` key are
  // looked up: `name: 'Desks'` becomes 'Tische' for `de`, while `code` or `guid` stay as they are.
  // Strings directly inside an array have their index as key and so are not translated. The
  // fallback to `value` covers unknown texts and languages, and without it the reviver would
  // return undefined, which deletes the property. Being JSON, the copy loses undefined members and
  // functions, and would turn dates into strings.
  return JSON.parse(JSON.stringify(data), (key, value) =>
    WORDED.test(key) ? (translations[value]?.[language] ?? value) : value,
  )
}
