/*
 * Empties the output folder and redraws everything into it: dishes, covers and brand marks house
 * by house, then the receipts. Drawings arrive as SVG text, sharp turns them into WebP or PNG
 * buffers, and guardar writes these below the folder. The steps are awaited one after another, and
 * the removal has to finish before the first write or it could take new files with it.
 */
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import sharp from 'sharp'
import { comalBravo } from './comalBravo.ts'
import { lienzo, type Recetario } from './escena.ts'
import { comalBravoMarca, icono, logotipo, type Marca, mareaAltaMarca } from './marcas.ts'
import { mareaAlta } from './mareaAlta.ts'
import { type Portada, portadasDeComalBravo, portadasDeMareaAlta } from './portadas.ts'
import { dibujarRecibo, recibosDeComalBravo } from './recibos.ts'
import { Azar } from './trazo.ts'

// Draws every picture of the demo restaurants anew: node supabase/seed/ilustraciones/generar.ts

const carpeta = join(import.meta.dirname, '../archivos')
/**
 * Bytes, so 15360. It guides ligera, which also encodes the receipts, but a picture may end above
 * it once the lowest quality is reached.
 */
const pesoMaximoDePlatillo = 15 * 1024
/** The public site offers its photos in these widths, named by them. */
const anchosDeSitio = [640, 1280, 2400]
const portadasDelSitio = new Set(['portada', 'historia'])

interface Casa {
  readonly id: string
  readonly marca: Marca
  readonly platillos: Recetario
  readonly portadas: Readonly<Record<string, Portada>>
}

const casas: readonly Casa[] = [
  {
    id: '10000000-0000-4000-8000-000000000000',
    marca: comalBravoMarca,
    platillos: comalBravo,
    portadas: portadasDeComalBravo,
  },
  {
    id: '20000000-0000-4000-8000-000000000000',
    marca: mareaAltaMarca,
    platillos: mareaAlta,
    portadas: portadasDeMareaAlta,
  },
]

// Whatever lies in the folder goes, files put there by hand included. With force, a folder that
// doesn't exist yet raises no error.
await rm(carpeta, { recursive: true, force: true })
for (const { id, marca, platillos, portadas } of casas) {
  // The key of a dish names its file and also starts its own Azar, so renaming a dish can change
  // its picture as well as its path.
  for (const [platillo, receta] of Object.entries(platillos)) {
    await guardar(
      `product-images/${id}/productos/${platillo}.webp`,
      await ligera(lienzo(640, 640, receta(new Azar(platillo)))),
    )
  }
  for (const [nombre, portada] of Object.entries(portadas)) {
    const dibujo = lienzo(portada.ancho, portada.alto, portada)
    if (portadasDelSitio.has(nombre)) {
      for (const ancho of anchosDeSitio) {
        await guardar(
          `company-assets/${id}/branding/sitio-${nombre}-${ancho}.webp`,
          await foto(dibujo, ancho),
        )
      }
    } else {
      await guardar(`menu-banners/${id}/banners/${nombre}.webp`, await foto(dibujo, 1600))
    }
  }
  const marcas = {
    logo: logotipo(marca, 'clara'),
    'logo-claro': logotipo(marca, 'oscura'),
    ticket: logotipo(marca, 'ticket'),
    favicon: icono(marca),
  }
  for (const [clase, dibujo] of Object.entries(marcas)) {
    await guardar(
      `company-assets/${id}/branding/${clase}.png`,
      await sharp(Buffer.from(dibujo)).png({ palette: true, effort: 10 }).toBuffer(),
    )
  }
}
// Filed under the first house, so these receipts depend on the order of casas.
for (const [nombre, recibo] of Object.entries(recibosDeComalBravo)) {
  await guardar(`expense-evidence/${casas[0]?.id}/gastos/${nombre}.webp`, await ligera(dibujarRecibo(recibo)))
}

/**
 * Encodes again at lower quality until the picture fits: 82, 76, 70 and so on. The test passes at
 * 34, so the last try is 28, and that result is returned whatever its size.
 */
async function ligera(dibujo: string): Promise<Buffer> {
  const lleno = sharp(Buffer.from(dibujo))
  let calidad = 82
  let imagen = await lleno.webp({ quality: calidad, effort: 6 }).toBuffer()
  while (imagen.length > pesoMaximoDePlatillo && calidad > 30) {
    calidad -= 6
    imagen = await lleno.webp({ quality: calidad, effort: 6 }).toBuffer()
  }
  return imagen
}

/**
 * The density has sharp rasterise the SVG above its default of 72: a drawing 1600 wide becomes
 * about 2444 pixels wide before it is resized. The height follows from the width.
 */
function foto(dibujo: string, ancho: number): Promise<Buffer> {
  return sharp(Buffer.from(dibujo), { density: 110 })
    .resize({ width: ancho })
    .webp({ quality: 70, effort: 6 })
    .toBuffer()
}

async function guardar(ruta: string, contenido: Buffer): Promise<void> {
  const destino = join(carpeta, ruta)
  await mkdir(dirname(destino), { recursive: true })
  await writeFile(destino, contenido)
}
