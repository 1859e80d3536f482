/**
 * Tells by its wording whether a line of a menu is a sign, a notice or a charge. The patterns are
 * joined into one expression that ignores case, and the three tests at the end are what
 * `menuDeRenglones` asks, each at a different moment. None has the `g` flag, so no position is
 * carried from one line to the next.
 */
const unoDe = (patrones: readonly string[]): RegExp => new RegExp(patrones.join('|'), 'iu')

/**
 * Fits only inside a group: bare, its bars would split the pattern around it.
 */
const DIA = 'lunes|martes|mi[eé]rcoles|jueves|viernes|s[aá]bados?|domingos?|lun|mi[eé]|jue|vie|s[aá]b|dom'
const MES = 'enero|febrero|marzo|abril|mayo|junio|julio|agosto|septiembre|octubre|noviembre|diciembre'

/** Where a restaurant is, when it opens and how it is reached. Most of it ends in a number, as a dish does. */
const LETRERO = unoDe([
  String.raw`\b(?:tels?|tel[eé]fonos?|cel|celular|whats?app|wsp|fono|m[oó]vil|ll[aá]m[ae](?:nos)?|informes|reservas|reservaciones|pedidos(?: al| en)?|domicilios)\b[\s.:]*[\d(+]`,
  String.raw`\+(?:\d[\s().-]*){9}|\(\d{2,3}\)\s*\d{3,4}[\s-]?\d\d|(?<![\d.,])\d{2}[ -]\d{4}[ -]\d{4}\b|\d{9}`,
  String.raw`(?:^|\s)@\w|www\.|https?:|\w\.(?:com|mx|cl|co|es)\b|\b(?:facebook|instagram|tiktok|s[ií]guenos|wi-?fi|contraseña|rfc|nit|rut|cif)\b`,
  String.raw`\b(?:[01]?\d|2[0-4]):[0-5]\d\b|\b\d{1,2}\s?[ap]\.?\s?m\b|\b\d{1,2}\s*(?:a|-|–|hasta)\s*\d{1,2}\s*(?:h|hs|hrs?|horas)\b`,
  String.raw`^abiert[oa]s?\b|\b(?:abrimos|cerramos|horarios?|atendemos|atenci[oó]n)\b`,
  String.raw`\b(?:${DIA})\b.*\b\d{1,2}\s*(?:a|y|-|–|hasta)(?: las)?\s*\d{1,2}$`,
  String.raw`\b(?:desde|since|est|establecid[oa]|fundad[oa]|tradici[oó]n|año)\b\D*(?:1[89]|20)\d\d$|©`,
  String.raw`^(?:men[uú]|carta)?\s*(?:de\s)?(?:primavera|verano|otoño|invierno|temporada|${MES})?\s*(?:de\s)?20\d\d$`,
  String.raw`^(?:av|avda|avenida|calle|cll?|cra|kra|carrera|calz|calzada|blvd|boulevard|prol|prolongaci[oó]n|transversal|diagonal|carretera|km|local|piso|sucursal|direcci[oó]n|colonia|barrio)\b|^c\/\s*\p{L}{3}`,
  String.raw`\bcol\.\s|\bc\.?p\.?\s*\d{5}|\besq(?:uina\b|\.)|\bs\/n\b|(?:#|\bn[oº°]\.?)\s*\d+\s*[a-z]?\s*-\s*\d|\b(?:estamos en|enc[uú]?[eé]ntranos|vis[ií]tanos|ubicad[oa]s)\b`,
  String.raw`^(?:p[aá]g(?:ina|\.)?|mesa)\s*\d+$`,
])

/** What is said to guests between the dishes. */
const AVISO = unoDe([
  String.raw`^[¡¿*]|\b(?:iva|impuestos?|propinas?|precios|gracias por|buen provecho|al[eé]rgenos?|al[eé]rgic[oa]s?|aceptamos|tarjetas|responsabilidad|ilustrativas?)\b`,
])
/** "Orizaba 45, Roma Norte". */
const DIRECCION = /^\p{Lu}[\p{L}\s.]+\s#?\d{1,5},\s*\p{Lu}/u

/** What is charged and is no dish. */
const RECARGO = /\b(?:env[ií]os?|domicilios?|propinas?|m[ií]nim[oa]|recargos?|impuestos?|servicio)\b/iu

/**
 * Asked twice: it drops lines without a clear price, and lowers a clearly priced one from `alta`
 * to `media`.
 */
export const esLetrero = (renglon: string): boolean => LETRERO.test(renglon)
/**
 * Asked only of lines without a price. `DIRECCION` does not ignore case, since its capitals are
 * what tells an address from a description.
 */
export const esAviso = (renglon: string): boolean => AVISO.test(renglon) || DIRECCION.test(renglon)
/**
 * Asked of the name of a priced line, which stays on the menu but with confidence `baja`.
 */
export const esRecargo = (renglon: string): boolean => RECARGO.test(renglon)
