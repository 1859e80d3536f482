/**
 * Where restaurants are opened, and what differs there. `privado.paises()` says the same; a test holds both equal. Where a
 * value is not certain, the careful one stands here, and the owner can change it.
 */
export interface Pais {
  readonly code: string
  readonly name: string
  readonly currency: string
  /** How many decimals people pay with: where no cents go round, nobody can hand over half a peso. */
  readonly decimales: 0 | 2
  /** A round amount that buys what 100 Mexican pesos buy: whatever has to begin with some amount follows from it. */
  readonly redondo: number
  /** How many digits a mobile number has. */
  readonly digitos: number
  /** What a mobile number lacks to be reached from abroad. */
  readonly prefijo: string
  /** The country's code, with which numbers from there begin. Argentina's mobile numbers have a 9 after it. */
  readonly lada: string
  /** The first is where a restaurant is until it says otherwise. */
  readonly zonas: readonly [string, ...string[]]
  readonly impuesto: string
  readonly tax_rate: number
  /** What the number is called under which a business pays taxes. */
  readonly idFiscal: string
  /** Days of wage that are owed once a year on top of the wages. */
  readonly diasExtra: number
  /** Per cent that a tip usually is; none where nobody expects one. */
  readonly propinas: readonly number[]
}

type Dinero = readonly [currency: string, decimales: 0 | 2, redondo: number]
type Telefono = readonly [digitos: number, prefijo: string]
type Fisco = readonly [impuesto: string, tax_rate: number, idFiscal: string, diasExtra: number]

function pais(
  code: string,
  name: string,
  [currency, decimales, redondo]: Dinero,
  [digitos, prefijo]: Telefono,
  [impuesto, tax_rate, idFiscal, diasExtra]: Fisco,
  propinas: readonly number[],
  ...zonas: readonly [string, ...string[]]
): Pais {
  return {
    code,
    name,
    currency,
    decimales,
    redondo,
    digitos,
    prefijo,
    lada: prefijo.replace(/^549$/, '54'),
    zonas,
    impuesto,
    tax_rate,
    idFiscal,
    diasExtra,
    propinas,
  }
}

const MEXICO = pais(
  'MX',
  'México',
  ['MXN', 2, 100],
  [10, '52'],
  ['IVA', 0.16, 'RFC', 15],
  [10, 15, 20],
  'America/Mexico_City',
  'America/Tijuana',
  'America/Hermosillo',
  'America/Mazatlan',
  'America/Chihuahua',
  'America/Monterrey',
  'America/Cancun',
)

// biome-ignore format: a table is read by its columns
export const PAISES: readonly Pais[] = [
  MEXICO,
  pais('CO', 'Colombia', ['COP', 0, 20_000], [10, '57'], ['Impoconsumo', 0.08, 'NIT', 30], [10], 'America/Bogota'),
  pais('PE', 'Perú', ['PEN', 2, 20], [9, '51'], ['IGV', 0.18, 'RUC', 60], [10], 'America/Lima'),
  pais('CL', 'Chile', ['CLP', 0, 5_000], [9, '56'], ['IVA', 0.19, 'RUT', 0], [10],
    'America/Santiago', 'America/Punta_Arenas', 'Pacific/Easter'),
  pais('AR', 'Argentina', ['ARS', 0, 7_000], [10, '549'], ['IVA', 0.21, 'CUIT', 30], [10], 'America/Argentina/Buenos_Aires'),
  pais('EC', 'Ecuador', ['USD', 2, 5], [9, '593'], ['IVA', 0.15, 'RUC', 30], [10], 'America/Guayaquil', 'Pacific/Galapagos'),
  pais('GT', 'Guatemala', ['GTQ', 2, 40], [8, '502'], ['IVA', 0.12, 'NIT', 60], [10], 'America/Guatemala'),
  pais('CR', 'Costa Rica', ['CRC', 0, 2_500], [8, '506'], ['IVA', 0.13, 'Cédula jurídica', 30], [], 'America/Costa_Rica'),
  pais('DO', 'República Dominicana', ['DOP', 2, 350], [10, '1'], ['ITBIS', 0.18, 'RNC', 30], [10], 'America/Santo_Domingo'),
  pais('ES', 'España', ['EUR', 2, 5], [9, '34'], ['IVA', 0.1, 'NIF', 60], [], 'Europe/Madrid', 'Atlantic/Canary'),
  pais('US', 'Estados Unidos', ['USD', 2, 5], [10, '1'], ['Sales tax', 0, 'EIN', 0], [15, 18, 20], 'America/Chicago',
    'America/New_York', 'America/Denver', 'America/Phoenix', 'America/Los_Angeles', 'America/Anchorage', 'Pacific/Honolulu'),
]

/** A code that is not offered gives Mexico. */
export const paisDe = (code: string | null | undefined): Pais =>
  PAISES.find((uno) => uno.code === code?.toUpperCase()) ?? MEXICO

/** A currency that no country here has goes by the Mexican peso's amounts, with cents. */
export const dineroDe = (moneda: string | null | undefined): Pick<Pais, 'decimales' | 'redondo'> =>
  PAISES.find(({ currency }) => currency === moneda) ?? MEXICO

/** Where restaurants are that were opened before their country was asked for. */
const OTROS_PREFIJOS: Readonly<Record<string, string>> = { VE: '58', CA: '1', PR: '1' }

/** Empty for a country that is not known. */
export const prefijoDePais = (code: string): string =>
  PAISES.find((uno) => uno.code === code)?.prefijo ?? OTROS_PREFIJOS[code] ?? ''
