/**
 * Turns markup into text and text into markup, for element content and for attribute values in
 * double quotes. Two lists are merged into one map of names when the module loads; decoding looks
 * names up there and works out numeric references itself. Writing needs no map: the escaping for
 * attributes builds on that for content, which first drops the characters XML forbids.
 */
const latin1 =
  'nbsp iexcl cent pound curren yen brvbar sect uml copy ordf laquo not shy reg macr deg plusmn sup2 sup3 ' +
  'acute micro para middot cedil sup1 ordm raquo frac14 frac12 frac34 iquest Agrave Aacute Acirc Atilde Auml ' +
  'Aring AElig Ccedil Egrave Eacute Ecirc Euml Igrave Iacute Icirc Iuml ETH Ntilde Ograve Oacute Ocirc Otilde ' +
  'Ouml times Oslash Ugrave Uacute Ucirc Uuml Yacute THORN szlig agrave aacute acirc atilde auml aring aelig ' +
  'ccedil egrave eacute ecirc euml igrave iacute icirc iuml eth ntilde ograve oacute ocirc otilde ouml divide ' +
  'oslash ugrave uacute ucirc uuml yacute thorn yuml';

const others =
  'quot 34 amp 38 apos 39 lt 60 gt 62 OElig 338 oelig 339 Scaron 352 scaron 353 Yuml 376 fnof 402 circ 710 ' +
  'tilde 732 Alpha 913 Beta 914 Gamma 915 Delta 916 Epsilon 917 Zeta 918 Eta 919 Theta 920 Iota 921 Kappa 922 ' +
  'Lambda 923 Mu 924 Nu 925 Xi 926 Omicron 927 Pi 928 Rho 929 Sigma 931 Tau 932 Upsilon 933 Phi 934 Chi 935 ' +
  'Psi 936 Omega 937 alpha 945 beta 946 gamma 947 delta 948 epsilon 949 zeta 950 eta 951 theta 952 iota 953 ' +
  'kappa 954 lambda 955 mu 956 nu 957 xi 958 omicron 959 pi 960 rho 961 sigmaf 962 sigma 963 tau 964 ' +
  'upsilon 965 phi 966 chi 967 psi 968 omega 969 thetasym 977 upsih 978 piv 982 ensp 8194 emsp 8195 ' +
  'thinsp 8201 zwnj 8204 zwj 8205 lrm 8206 rlm 8207 ndash 8211 mdash 8212 lsquo 8216 rsquo 8217 sbquo 8218 ' +
  'ldquo 8220 rdquo 8221 bdquo 8222 dagger 8224 Dagger 8225 bull 8226 hellip 8230 permil 8240 prime 8242 ' +
  'Prime 8243 lsaquo 8249 rsaquo 8250 oline 8254 frasl 8260 euro 8364 image 8465 weierp 8472 real 8476 ' +
  'trade 8482 alefsym 8501 larr 8592 uarr 8593 rarr 8594 darr 8595 harr 8596 crarr 8629 lArr 8656 uArr 8657 ' +
  'rArr 8658 dArr 8659 hArr 8660 forall 8704 part 8706 exist 8707 empty 8709 nabla 8711 isin 8712 notin 8713 ' +
  'ni 8715 prod 8719 sum 8721 minus 8722 lowast 8727 radic 8730 prop 8733 infin 8734 ang 8736 and 8743 or 8744 ' +
  'cap 8745 cup 8746 int 8747 there4 8756 sim 8764 cong 8773 asymp 8776 ne 8800 equiv 8801 le 8804 ge 8805 ' +
  'sub 8834 sup 8835 nsub 8836 sube 8838 supe 8839 oplus 8853 otimes 8855 perp 8869 sdot 8901 lceil 8968 ' +
  'rceil 8969 lfloor 8970 rfloor 8971 lang 9001 rang 9002 loz 9674 spades 9824 clubs 9827 hearts 9829 diams 9830';

const named = new Map<string, string>();
// A name's place in the list is its value: nbsp stands first and gets 160, eacute is 73 places on
// and gets 233. A name left out or put in shifts those behind it.
latin1.split(' ').forEach((name, i) => {
  named.set(name, String.fromCharCode(160 + i));
});
const pairs = others.split(' ');
for (let i = 0; i < pairs.length; i += 2) named.set(pairs[i]!, String.fromCharCode(Number(pairs[i + 1])));

function codePoint(code: number, source: string): string {
  // The source comes back for zero, for halves of surrogate pairs, and above 0x10ffff, where
  // String.fromCodePoint would throw. So &#55357; (0xd83d) stays as written, while &#233; becomes
  // é.
  if (!(code > 0) || code > 0x10ffff || (code >= 0xd800 && code < 0xe000)) return source;
  return String.fromCodePoint(code);
}

/** Markup to text. An unknown entity stays as it is written, so that nothing goes missing. */
export function decodeEntities(markup: string): string {
  if (!markup.includes('&')) return markup;
  // One pass, and what it puts in is not read again: &amp;lt; ends as &lt; and not as a bracket.
  return markup.replace(
    /&(?:#(\d+)|#[xX]([\da-fA-F]+)|([A-Za-z][A-Za-z\d]*));/g,
    (source, dec, hex, name) => {
      if (dec) return codePoint(Number.parseInt(dec, 10), source);
      if (hex) return codePoint(Number.parseInt(hex, 16), source);
      return named.get(name) ?? source;
    },
  );
}

// XML allows neither most control characters nor half of a surrogate pair; the service refuses a text with one.
const forbidden =
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what it looks for
  /[\0-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]|[\ud800-\udbff](?![\udc00-\udfff])|(?<![\ud800-\udbff])[\udc00-\udfff]/g;

/** Without the characters that no XML document may hold, however they are written. */
export const withoutForbidden = (text: string): string => text.replace(forbidden, '');

/** Text to markup, for the content of an element. */
export function escapeText(text: string): string {
  // A single pass, so the ampersands it writes are not escaped again. The no-break space gets a
  // number because XML itself knows no name nbsp.
  return withoutForbidden(text).replace(/[&<>\xa0]/g, (c) =>
    c === '&' ? '&amp;' : c === '<' ? '&lt;' : c === '>' ? '&gt;' : '&#160;',
  );
}

/** Text to markup, for an attribute value in double quotes. */
export function escapeAttribute(text: string): string {
  // Content goes first; the other way round the ampersand of &quot; would be escaped, too. A tab
  // becomes &#9;, since an XML parser turns a literal tab or line break in an attribute into a
  // blank.
  return escapeText(text).replace(/["\t\n\r]/g, (c) => (c === '"' ? '&quot;' : `&#${c.charCodeAt(0)};`));
}
