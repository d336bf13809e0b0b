/** From January and from Sunday. */
interface DateNames {
  /**
   * Twelve names in each list. The month's number less one is the index, so May is at 4. A list
   * that is too short would cause no error, only a gap in the written date. These forms are used
   * where the format shows no day, or where monthOfDay is left out.
   */
  month: Record<'long' | 'short', string[]>;
  /** What a month is called beside a day, where that is another form. */
  monthOfDay?: Record<'long' | 'short', string[]>;
  /**
   * Seven names in each list, found by the place of the English name in the weekdays of
   * dateFormat.ts: Wed is at 3, which gives "серада". The key is the weekday option itself, or
   * "long" where none is set, as with the full dateStyle.
   */
  weekday: Record<'long' | 'short' | 'narrow', string[]>;
}

/** As written by Unicode's data; `dateFormat.test.ts` compares them. */
export const dateNames: Record<'be' | 'kab', DateNames> = {
  be: {
    month: {
      long: [
        'студзень',
        'люты',
        'сакавік',
        'красавік',
        'май',
        'чэрвень',
        'ліпень',
        'жнівень',
        'верасень',
        'кастрычнік',
        'лістапад',
        'снежань',
      ],
      short: ['сту', 'лют', 'сак', 'кра', 'май', 'чэр', 'ліп', 'жні', 'вер', 'кас', 'ліс', 'сне'],
    },
    monthOfDay: {
      long: [
        'студзеня',
        'лютага',
        'сакавіка',
        'красавіка',
        'мая',
        'чэрвеня',
        'ліпеня',
        'жніўня',
        'верасня',
        'кастрычніка',
        'лістапада',
        'снежня',
      ],
      short: ['сту', 'лют', 'сак', 'кра', 'мая', 'чэр', 'ліп', 'жні', 'вер', 'кас', 'ліс', 'сне'],
    },
    weekday: {
      long: ['нядзеля', 'панядзелак', 'аўторак', 'серада', 'чацвер', 'пятніца', 'субота'],
      short: ['нд', 'пн', 'аў', 'ср', 'чц', 'пт', 'сб'],
      narrow: ['н', 'п', 'а', 'с', 'ч', 'п', 'с'],
    },
  },
  kab: {
    month: {
      long: [
        'Yennayer',
        'Fuṛar',
        'Meɣres',
        'Yebrir',
        'Mayyu',
        'Yunyu',
        'Yulyu',
        'Ɣuct',
        'Ctembeṛ',
        'Tubeṛ',
        'Nunembeṛ',
        'Duǧembeṛ',
      ],
      short: ['Yen', 'Fur', 'Meɣ', 'Yeb', 'May', 'Yun', 'Yul', 'Ɣuc', 'Cte', 'Tub', 'Nun', 'Duǧ'],
    },
    weekday: {
      long: ['Acer', 'Arim', 'Aram', 'Ahad', 'Amhad', 'Sem', 'Sed'],
      short: ['Acer', 'Arim', 'Aram', 'Ahad', 'Amhad', 'Sem', 'Sed'],
      narrow: ['C', 'R', 'R', 'H', 'M', 'S', 'S'],
    },
  },
};
