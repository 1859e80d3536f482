import { createHash, generateKeyPairSync, randomBytes, sign, X509Certificate } from 'node:crypto'

export interface DatosCertificado {
  readonly cn: string
  readonly o?: string
  readonly c?: string
  readonly anios?: number
}

export interface ParDeLlaves {
  readonly llavePem: string
  readonly certPem: string
}

const UN_DIA_MS = 86_400_000

/** A key and a certificate that answers for itself, so that QZ Tray can take it as a root of trust. */
export function crearCertificado(
  { cn, o = 'Tavrix', c = 'MX', anios = 20 }: DatosCertificado,
  ahora = Date.now(),
): ParDeLlaves {
  const { publicKey, privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 })
  const llavePublica = publicKey.export({ type: 'spki', format: 'der' })
  // Valid since yesterday, for computers whose clock is behind.
  const desde = new Date(ahora - UN_DIA_MS)
  const hasta = new Date(desde)
  hasta.setUTCFullYear(desde.getUTCFullYear() + anios)

  const nombre = secuencia(
    atributo(OID.pais, der(TIPO.textoSimple, c)),
    atributo(OID.organizacion, der(TIPO.texto, o)),
    atributo(OID.nombreComun, der(TIPO.texto, cn)),
  )
  const algoritmo = secuencia(der(TIPO.oid, OID.sha256ConRsa), der(TIPO.nulo))
  const firmado = secuencia(
    der(TIPO.version, der(TIPO.entero, [2])),
    der(TIPO.entero, [1], randomBytes(15)),
    algoritmo,
    nombre,
    secuencia(fecha(desde), fecha(hasta)),
    nombre,
    llavePublica,
    der(
      TIPO.extensiones,
      secuencia(
        extension(OID.esAutoridad, CRITICA, secuencia(VERDADERO)),
        // The key signs requests and its own certificate: digitalSignature and keyCertSign.
        extension(OID.usoDeLlave, CRITICA, der(TIPO.bits, [2, 0x84])),
        extension(
          OID.identificador,
          OPCIONAL,
          der(TIPO.octetos, createHash('sha1').update(llavePublica).digest()),
        ),
      ),
    ),
  )
  const certificado = secuencia(firmado, algoritmo, der(TIPO.bits, [0], sign('sha256', firmado, privateKey)))
  return {
    llavePem: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
    certPem: new X509Certificate(certificado).toString(),
  }
}

// The certificate's own notation: each value is its kind, its length and its bytes.

const TIPO = {
  booleano: 0x01,
  entero: 0x02,
  bits: 0x03,
  octetos: 0x04,
  nulo: 0x05,
  oid: 0x06,
  texto: 0x0c,
  textoSimple: 0x13,
  fechaCorta: 0x17,
  fechaLarga: 0x18,
  secuencia: 0x30,
  conjunto: 0x31,
  version: 0xa0,
  extensiones: 0xa3,
} as const

const OID = {
  sha256ConRsa: Buffer.from('2a864886f70d01010b', 'hex'),
  nombreComun: Buffer.from('550403', 'hex'),
  pais: Buffer.from('550406', 'hex'),
  organizacion: Buffer.from('55040a', 'hex'),
  identificador: Buffer.from('551d0e', 'hex'),
  usoDeLlave: Buffer.from('551d0f', 'hex'),
  esAutoridad: Buffer.from('551d13', 'hex'),
} as const

function der(tipo: number, ...partes: readonly (Uint8Array | readonly number[] | string)[]): Buffer {
  const valor = Buffer.concat(
    partes.map((parte) => (typeof parte === 'string' ? Buffer.from(parte) : Uint8Array.from(parte))),
  )
  return Buffer.concat([Uint8Array.from([tipo, ...largo(valor.length)]), valor])
}

function largo(bytes: number): number[] {
  if (bytes < 0x80) return [bytes]
  return bytes < 0x100 ? [0x81, bytes] : [0x82, bytes >> 8, bytes & 0xff]
}

const secuencia = (...partes: readonly Buffer[]): Buffer => der(TIPO.secuencia, ...partes)

const atributo = (oid: Buffer, valor: Buffer): Buffer =>
  der(TIPO.conjunto, secuencia(der(TIPO.oid, oid), valor))

const VERDADERO = der(TIPO.booleano, [0xff])
const CRITICA = [VERDADERO]
const OPCIONAL: readonly Buffer[] = []

const extension = (oid: Buffer, critica: readonly Buffer[], valor: Buffer): Buffer =>
  secuencia(der(TIPO.oid, oid), ...critica, der(TIPO.octetos, valor))

/** From 2050 on the year takes four digits. */
function fecha(cuando: Date): Buffer {
  const texto = cuando.toISOString().replace(/\.\d+|[-:T]/g, '')
  return cuando.getUTCFullYear() < 2050 ? der(TIPO.fechaCorta, texto.slice(2)) : der(TIPO.fechaLarga, texto)
}
