interface Medidas {
  readonly ancho: number
  readonly alto: number
}

const PIXELES = 25_000_000

/** The size that a PNG, JPEG or WebP file tells at its beginning; null for any other. */
export function medidasDeImagen(datos: Uint8Array): Medidas | null {
  const vista = new DataView(datos.buffer, datos.byteOffset, datos.byteLength)
  try {
    if (vista.getUint32(0) === 0x89504e47) return { ancho: vista.getUint32(16), alto: vista.getUint32(20) }
    if (vista.getUint16(0) === 0xffd8) return deJpeg(vista)
    if (vista.getUint32(0) === 0x52494646 && vista.getUint32(8) === 0x57454250) return deWebp(vista)
    return null
  } catch {
    // The file ends too early.
    return null
  }
}

/** Whether a picture can be opened: a small file may hold one that fills all memory. */
export function esAbrible(datos: Uint8Array): boolean {
  const medidas = medidasDeImagen(datos)
  return medidas !== null && medidas.ancho * medidas.alto <= PIXELES
}

function deJpeg(vista: DataView): Medidas | null {
  let lugar = 2
  while (lugar + 9 < vista.byteLength) {
    const marca = vista.getUint16(lugar)
    // Frames of all kinds tell the size; tables between them (C4, C8, CC) do not.
    if (marca >= 0xffc0 && marca <= 0xffcf && ![0xffc4, 0xffc8, 0xffcc].includes(marca)) {
      return { alto: vista.getUint16(lugar + 5), ancho: vista.getUint16(lugar + 7) }
    }
    lugar += 2 + vista.getUint16(lugar + 2)
  }
  return null
}

function deWebp(vista: DataView): Medidas | null {
  const tipo = vista.getUint32(12)
  const tres = (lugar: number) => vista.getUint16(lugar, true) + vista.getUint8(lugar + 2) * 65_536
  if (tipo === 0x56503858) return { ancho: tres(24) + 1, alto: tres(27) + 1 }
  if (tipo === 0x56503820)
    return { ancho: vista.getUint16(26, true) & 0x3fff, alto: vista.getUint16(28, true) & 0x3fff }
  if (tipo !== 0x5650384c) return null
  const bits = vista.getUint32(21, true)
  return { ancho: (bits & 0x3fff) + 1, alto: ((bits >> 14) & 0x3fff) + 1 }
}
