/*
 * Maps the name of each dish to a function that composes its picture from the griddle, bar,
 * garnish and tableware pieces. A recipe receives an `Azar` and returns a background colour with a
 * drawing centred on the origin; the drinks listed from 'agua-de-jamaica' down add a `mesa`
 * colour. Nothing is drawn until a recipe is called. Within a drawing, the order of the `+` terms
 * is the order of painting: tableware first, then food, then what lies on top.
 */
import {
  churro,
  cuartoDeGringa,
  doblada,
  enchilada,
  guiso,
  type Masa,
  type Relleno,
  sope,
  taco,
  tortilla,
  totopo,
  trozoDePina,
} from './antojitos.ts'
import { botella, caballito, canela, copa, jarrito, popote, tarro, vaso, vasoDesdeArriba } from './barra.ts'
import type { Recetario } from './escena.ts'
import {
  aji,
  ajonjoli,
  aroDeCebolla,
  camaron,
  cebollaYCilantro,
  chorro,
  cubito,
  gajoDeLimon,
  grano,
  hojaDeCilantro,
  hojaLarga,
  huevo,
  picado,
  quesoFresco,
  rabano,
  rebanadaDeAguacate,
  rodajaDeChile,
  rodajaDeCitrico,
  salsera,
  tira,
} from './guarniciones.ts'
import {
  type Azar,
  caja,
  type Dibujo,
  disco,
  elipse,
  en,
  forma,
  linea,
  mancha,
  repetir,
  rueda,
} from './trazo.ts'
import { cazuela, type Loza, papel, pizarra, plato, servilleta, tabla, tazon } from './vajilla.ts'

/**
 * Background colours shared by several recipes; the others write theirs in place. `maiz` and
 * `masa` are colours here, not to be confused with the dough name 'maiz' or the type `Masa`.
 */
const maiz = '#e8ae45'
const barro = '#c8664a'
const nopal = '#7d9a6b'
const masa = '#ecd7b2'
const rosa = '#e5a596'
const agave = '#5b8f8a'

/**
 * The base for the other two: `rojo` and `verde` copy it and replace only `adorno`, so a new
 * `borde` or `fondo` here reaches all three.
 */
const azul: Loza = { borde: '#f3e6cf', fondo: '#fbf4e6', adorno: '#2f6f9f' }
const rojo: Loza = { ...azul, adorno: '#c8442b' }
const verde: Loza = { ...azul, adorno: '#4b8a34' }

/**
 * Fillings without a `tamano` take the default of the function that draws them. Recipes that need
 * another grain spread the filling and override only that field, which leaves these shared objects
 * untouched.
 */
const pastor: Relleno = { fondo: '#9c3518', trozos: ['#d4572a', '#c34a22', '#e57a3c'] }
const suadero: Relleno = { fondo: '#6d3a22', trozos: ['#a8683f', '#945632', '#bd8154'] }
/**
 * Larger pieces also mean fewer of them. In a taco of r = 140 the size 19 gives 47 pieces, where
 * the default of 15 would give 76.
 */
const arrachera: Relleno = { fondo: '#44241a', trozos: ['#7a4630', '#643824', '#8f573b'], tamano: 19 }
const cochinita: Relleno = { fondo: '#a8421c', trozos: ['#e0762f', '#d0652a', '#ea9046'], tamano: 17 }
const hongos: Relleno = { fondo: '#6b4b33', trozos: ['#b18a62', '#c9a57c', '#8c6948'], tamano: 18 }
const chorizo: Relleno = { fondo: '#7d2413', trozos: ['#b73c20', '#a13219', '#cf5a32'] }

/**
 * A function rather than a finished drawing, so that the garnish can be made anew for every taco.
 */
type Encima = (azar: Azar) => Dibujo

/**
 * Lays out three tacos of radius 116 around the centre. The upper two are 140 units away from it,
 * so they reach 256 at most and stay inside a plate of 300.
 */
const tresTacos = (azar: Azar, tipo: Masa, relleno: Relleno, encima: Encima): Dibujo => {
  // Has to be a function: a constant would repeat one identical taco three times. JavaScript
  // evaluates arguments before the call, so the garnish takes its values from `azar` before the
  // tortilla does, although it is painted last.
  const uno = () => taco(azar, 116, tipo, relleno, encima(azar))
  // A taco is longer along y. The upper two lean outwards or inwards by a few degrees only, while
  // the 84 degrees of the third lay it almost across, filling the space below them.
  return en(-112, -84, uno(), -16) + en(112, -80, uno(), 12) + en(4, 112, uno(), 84)
}

/**
 * Lowers a drink by 16 and enlarges it 1.16 times, so a glass 400 high becomes 464. Garnishes go
 * inside the argument, in the glass's own units, or they would not keep their place on the rim.
 */
const bebida = (dibujo: Dibujo): Dibujo => en(0, 16, dibujo, 0, 1.16)

/**
 * Recipes come in the order of tacos and other griddle dishes, starters, mains, shared platters,
 * desserts and drinks. Those built without `tresTacos` often map a list of positions, using the
 * index to vary the tilt. Pieces that must differ are created inside a callback, which runs once
 * per copy. Recipes that take no `azar`, such as 'cafe-de-olla', use only pieces with fixed
 * outlines and come out the same each time.
 */
export const comalBravo: Recetario = {
  'taco-al-pastor': (azar) => ({
    fondo: maiz,
    dibujo:
      plato(300, azul) +
      tresTacos(
        azar,
        'maiz',
        pastor,
        () => cebollaYCilantro(azar, 44, 72) + en(22, -52, trozoDePina(22), 30),
      ) +
      en(158, 128, gajoDeLimon(38), 30) +
      en(-158, 118, salsera(42, '#b5301f')),
  }),
  'taco-de-suadero': (azar) => ({
    fondo: agave,
    dibujo:
      papel(590, 590) +
      tresTacos(azar, 'maiz', suadero, () => cebollaYCilantro(azar, 44, 72, 12)) +
      en(180, 160, salsera(52, '#7f9a35')) +
      en(-176, 150, gajoDeLimon(40), -20),
  }),
  'taco-de-arrachera': (azar) => ({
    fondo: nopal,
    dibujo:
      tabla(610, 470) +
      [-138, 138]
        .map((x, i) =>
          en(
            x,
            -12,
            taco(
              azar,
              140,
              'harina',
              arrachera,
              en(-8, -24, rebanadaDeAguacate(100), 68) +
                en(26, 34, rebanadaDeAguacate(92), 74) +
                cebollaYCilantro(azar, 44, 84, 6),
            ),
            i ? -8 : 8,
          ),
        )
        .join('') +
      en(0, 172, gajoDeLimon(42), 12) +
      en(0, -176, aji(110, '#4b8a34'), 8),
  }),
  'taco-de-cochinita': (azar) => ({
    fondo: rosa,
    dibujo:
      plato(300, verde) +
      tresTacos(
        azar,
        'maiz',
        cochinita,
        () =>
          picado(azar, 7, 38, 70, () => aroDeCebolla(20)) + picado(azar, 3, 36, 60, () => hojaDeCilantro(15)),
      ) +
      en(160, 126, rodajaDeCitrico(34, '#e07a1f', '#f5a742')) +
      en(-156, 120, rodajaDeChile(26, '#e58a1f')),
  }),
  'taco-de-pescado': (azar) => {
    // Big pieces suggest chunks of fish: at size 27 a taco of r = 138 gets only 23 of them.
    const filete: Relleno = { fondo: '#c98432', trozos: ['#e9b35c', '#dfa146', '#f2c87c'], tamano: 27 }
    // The colour is chosen inside the inner callback, so it changes from strip to strip; choosing
    // it outside would give a whole taco cabbage of one colour.
    const col = () => picado(azar, 13, 44, 80, () => tira(34, azar.elegir(['#b59acb', '#e6efcf', '#cfe0a8'])))
    // The sauce is turned 90 degrees to run along the taco, whose filling is about 220 long, and
    // follows the cabbage so that it lies over it. The index gives the two tacos opposite tilts.
    return {
      fondo: '#7fb0b8',
      dibujo:
        papel(600, 470, '#f7ead2', '#3f7f9a') +
        [-138, 138]
          .map((x, i) =>
            en(
              x,
              -6,
              taco(azar, 138, 'harina', filete, col() + en(0, 0, chorro(150, 44, 4, '#fff8ea', 11), 90)),
              i ? 7 : -7,
            ),
          )
          .join('') +
        en(0, 168, gajoDeLimon(42), -16),
    }
  },
  'taco-gobernador': (azar) => {
    // `fondo` repeats one of the piece colours, so the pieces that `doblada` paints with it look
    // like more cheese instead of dark gaps.
    const relleno: Relleno = { fondo: '#f6dc8d', trozos: ['#f6dc8d', '#f9e8b4', '#eec767'], tamano: 24 }
    // Sets four prawns along the arch of the fold. `f` is a fraction of the half-width: -0.62
    // gives x = -118 and y = -124, turned -37 degrees to follow the curve. It must stay between -1
    // and 1, since beyond that the square root is NaN and would end up in the SVG.
    const camarones = () =>
      [-0.62, -0.2, 0.24, 0.64]
        .map((f) => en(190 * f, -158 * Math.sqrt(1 - f * f), camaron(32), f * 60))
        .join('')
    // `camarones()` is passed as `encima`, which `doblada` paints before its front half, so the
    // prawns peep out of the fold. The second taco overlaps the lower part of the first.
    return {
      fondo: barro,
      dibujo:
        plato(300, azul) +
        en(-4, -6, doblada(azar, 178, 'maiz', relleno, camarones()), -5) +
        en(6, 172, doblada(azar, 178, 'maiz', relleno, camarones()), 3) +
        en(206, -96, gajoDeLimon(38), 40),
    }
  },
  'taco-de-hongos': (azar) => ({
    fondo: masa,
    dibujo:
      tabla(600, 600, '#a9683c', '#935631') +
      tresTacos(
        azar,
        'azul',
        hongos,
        () => quesoFresco(azar, 9, 42, 70) + picado(azar, 4, 34, 60, () => hojaDeCilantro(18, '#3f7d3a')),
      ) +
      en(176, 150, hojaLarga(110), 40) +
      en(-172, 148, salsera(46, '#5b2a1c')),
  }),
  'quesadilla-de-flor-de-calabaza': (azar) => {
    // Along a folded edge the size does not change the number of pieces, which is fixed at 15; 25
    // instead of the default 16 makes them crowd together and look like petals.
    const relleno: Relleno = { fondo: '#f8e9b8', trozos: ['#f59a23', '#fbd36a', '#f7b23c'], tamano: 25 }
    // No `encima` is passed, so only the filling shows at the edge. The flower beside the plate
    // ends with a disc, painted after its five petals to cover the middle where they meet.
    return {
      fondo: nopal,
      dibujo:
        plato(300, rojo) +
        en(-4, 4, doblada(azar, 182, 'azul', relleno), -6) +
        en(10, 168, doblada(azar, 182, 'azul', relleno), 4) +
        en(200, -106, rueda(5, 22, () => hojaLarga(62, '#f59a23', '#fbd36a')) + disco(11, '#d97a12')),
    }
  },
  // Four quarters are set around the centre, starting at -45 degrees and pushed 16 units outwards,
  // which leaves a gap where their points would meet. The small heap of meat covers it: 26 by 26
  // at the default size makes 6 pieces, and it has to come after the quarters.
  gringa: (azar) => ({
    fondo: agave,
    dibujo:
      tabla(590, 590, '#b97a45', '#a2673a') +
      rueda(4, 16, () => cuartoDeGringa(azar, 212, pastor), -45) +
      guiso(azar, 26, 26, pastor) +
      en(222, 216, salsera(54, '#b5301f')) +
      en(-216, 222, gajoDeLimon(42), -24),
  }),
  'sopes-de-chorizo': (azar) => {
    // Toppings from the bottom up: chorizo, lettuce, cream, cheese and a slice of radish. The
    // radius of 88 just fits the floor of a sope of 114, which is 0.78 * 114 = 88.9; a larger one
    // would spill over the rim.
    const capas = () =>
      guiso(azar, 88, 88, chorizo) +
      picado(azar, 15, 74, 74, () => tira(26, '#a9cc6a')) +
      chorro(130, 46, 3, '#fffaf0', 11) +
      quesoFresco(azar, 9, 72, 72) +
      en(18, 22, rabano(20))
    // Calling `capas()` for each sope gives each its own scatter. The upper two have centres 228
    // apart, twice their radius, so they just touch; the third is about 223 from each and is
    // painted slightly over them.
    return {
      fondo: maiz,
      dibujo:
        plato(300, rojo) +
        en(-114, -74, sope(azar, 114, capas())) +
        en(114, -70, sope(azar, 114, capas())) +
        en(0, 122, sope(azar, 114, capas())),
    }
  },
  'tlayuda-brava': (azar) => ({
    fondo: barro,
    dibujo:
      tabla(620, 600, '#8f5a35', '#7b4b2b') +
      tortilla(azar, 278, 'maiz') +
      forma(mancha(azar, 240, 240, 0.04, 14), '#4b2a20') +
      picado(azar, 44, 214, 214, () => tira(58, azar.elegir(['#fffaf0', '#f7ecd2']), 11)) +
      rueda(5, 128, () => guiso(azar, 62, 34, { ...arrachera, tamano: 24 }), -60) +
      rueda(5, 150, () => rebanadaDeAguacate(104), -96) +
      rueda(
        5,
        62,
        () => disco(30, '#c9361f') + disco(24, '#e2583b') + rueda(4, 12, () => elipse(4, 7, '#f5c06a')),
      ) +
      picado(azar, 9, 200, 200, () => hojaDeCilantro(18)),
  }),
  'volcan-de-costilla': (azar) => {
    // Stacks a crisp tortilla of radius 124, cheese of 112 with a more uneven edge, browned spots,
    // meat, a dab of salsa and onion. Each layer is smaller than the one below, so a ring of every
    // one remains visible. The meat comes to 42 pieces: 70 * 64 * 2.1 / 225.
    const uno = () =>
      en(5, 10, disco(124, '#00000030')) +
      forma(mancha(azar, 124, 124, 0.02, 14), '#c67f2c') +
      forma(mancha(azar, 112, 112, 0.08, 12), '#f7dc8e') +
      picado(azar, 7, 96, 96, () => forma(mancha(azar, 13, 8, 0.3, 6), '#d28a36', 'opacity=".75"')) +
      guiso(azar, 70, 64, suadero) +
      en(0, 4, forma(mancha(azar, 30, 24, 0.2, 7), '#b5301f')) +
      cebollaYCilantro(azar, 62, 58, 8)
    // The centres are 284 apart and each disc is 248 wide, which leaves about 36 units of paper
    // between the two.
    return {
      fondo: '#3f5f5c',
      dibujo:
        papel(610, 470, '#f7ead2', '#e8ae45') +
        en(-142, -8, uno()) +
        en(142, -2, uno()) +
        en(0, 170, gajoDeLimon(42), 12),
    }
  },
  'orden-de-tortillas': (azar) => ({
    fondo: rosa,
    dibujo:
      en(0, 0, servilleta(470, '#fbf4e6', '#c8442b'), 20) +
      [0, 1, 2, 3, 4].map((i) => en(azar.entre(-10, 10), 26 - i * 14, tortilla(azar, 196, 'maiz'))).join(''),
  }),

  'guacamole-en-molcajete': (azar) => ({
    fondo: barro,
    dibujo:
      rueda(3, 232, () => elipse(48, 40, '#3a3a3c')) +
      tazon(
        246,
        '#55555a',
        '#3b3b3f',
        guiso(azar, 200, 200, { fondo: '#7a9c3c', trozos: ['#98b94e', '#a9c75a', '#86a944'], tamano: 34 }) +
          picado(azar, 9, 140, 140, () => cubito(26, '#d43f2f')) +
          cebollaYCilantro(azar, 140, 140, 10),
      ) +
      rueda(7, 236, () => totopo(azar, 112), -64),
  }),
  'queso-fundido': (azar) => ({
    fondo: agave,
    dibujo:
      en(196, 206, tortilla(azar, 128, 'harina')) +
      en(212, 190, tortilla(azar, 122, 'harina')) +
      en(
        -22,
        -24,
        cazuela(
          236,
          forma(mancha(azar, 202, 202, 0.03, 14), '#f7d97f') +
            picado(azar, 16, 176, 176, () =>
              forma(mancha(azar, 24, 15, 0.25, 7), '#e3a13f', 'opacity=".8"'),
            ) +
            guiso(azar, 104, 96, { ...chorizo, tamano: 18 }) +
            picado(azar, 7, 150, 150, () => rodajaDeChile(17)),
        ),
      ),
  }),
  'esquites-de-la-esquina': (azar) => ({
    fondo: '#d9743f',
    dibujo:
      en(0, 0, servilleta(480, '#fbf4e6', '#2f6f9f'), -14) +
      tazon(
        222,
        '#fbf4e6',
        '#e7d5b2',
        disco(186, '#d99a2b') +
          picado(azar, 74, 172, 172, () => grano(30, azar.elegir(['#f8c93d', '#fbd860', '#f2b92c']))) +
          chorro(270, 120, 4, '#fffaf0', 20) +
          quesoFresco(azar, 26, 140, 140) +
          picado(azar, 26, 140, 140, () => disco(4, '#b5301f')),
      ) +
      en(138, 128, gajoDeLimon(60), 30),
  }),
  'frijoles-charros': (azar) => ({
    fondo: masa,
    dibujo: cazuela(
      250,
      disco(212, '#8a4a2a') +
        picado(
          azar,
          44,
          186,
          186,
          () =>
            elipse(24, 15, azar.elegir(['#b9744a', '#a5623b', '#c98a5f'])) +
            en(-5, -4, elipse(9, 3, '#ffffff44')),
        ) +
        picado(azar, 11, 160, 160, () => caja(40, 17, 6, '#c9503a') + en(0, 3, caja(40, 5, 2, '#f7d9c0'))) +
        picado(azar, 6, 150, 150, () => rodajaDeChile(20)) +
        picado(azar, 8, 160, 160, () => hojaDeCilantro(20)),
      '#7f3d24',
    ),
  }),

  'pozole-rojo': (azar) => ({
    fondo: nopal,
    dibujo:
      en(214, 210, salsera(76, '#a8351f', '#fbf4e6')) +
      en(
        -26,
        -26,
        tazon(
          272,
          '#f3e6cf',
          '#e0cda6',
          disco(230, '#b23a1c') +
            picado(
              azar,
              40,
              200,
              200,
              () => forma(mancha(azar, 21, 17, 0.16, 7), '#f8ecd0') + en(0, 4, elipse(7, 4, '#dcbf8c')),
            ) +
            guiso(azar, 76, 58, { fondo: '#8d4b30', trozos: ['#c78a66', '#b87852', '#d8a07c'], tamano: 24 }) +
            en(
              -108,
              60,
              picado(azar, 13, 66, 48, () => tira(52, azar.elegir(['#b6d67c', '#d8e8ae']))),
            ) +
            [-30, 0, 30].map((x, i) => en(98 + x, 74 + i * 22, rabano(34))).join('') +
            en(60, -118, gajoDeLimon(50), -24) +
            picado(azar, 14, 180, 180, () => disco(3.6, '#4f6b2a')),
        ),
      ),
  }),
  'enchiladas-de-mole': (azar) => ({
    fondo: rosa,
    dibujo:
      plato(304, rojo) +
      forma(mancha(azar, 216, 200, 0.05, 12), '#34170f') +
      [-106, 0, 106]
        .map((y) =>
          en(0, y, enchilada(y ? 350 : 410, 122, '#4a251b', '#8a5240') + ajonjoli(azar, 24, 150, 36)),
        )
        .join('') +
      [-96, 0, 96].map((x) => en(x, 0, chorro(270, 56, 5, '#fff8ea', 11), 90)).join('') +
      picado(azar, 8, 150, 130, () => aroDeCebolla(28)) +
      quesoFresco(azar, 20, 170, 140),
  }),
  'chilaquiles-verdes': (azar) => ({
    fondo: maiz,
    dibujo:
      plato(304, azul) +
      forma(mancha(azar, 218, 208, 0.05, 12), '#6f9136') +
      picado(azar, 22, 172, 164, () => totopo(azar, 104)) +
      picado(azar, 9, 172, 160, () => forma(mancha(azar, 46, 30, 0.22, 8), '#86a944', 'opacity=".92"')) +
      en(0, 20, chorro(350, 130, 5, '#fff8ea', 15)) +
      quesoFresco(azar, 24, 170, 150) +
      en(-20, -34, huevo(azar, 92)) +
      picado(azar, 7, 180, 160, () => aroDeCebolla(26)) +
      picado(azar, 6, 170, 150, () => hojaDeCilantro(20)),
  }),
  'molcajete-bravo': (azar) => ({
    fondo: '#d9743f',
    dibujo:
      rueda(3, 252, () => elipse(54, 44, '#313134'), 90) +
      tazon(
        274,
        '#4d4d52',
        '#2f2f33',
        disco(232, '#a8351f') +
          rueda(4, 148, () => guiso(azar, 82, 38, { ...arrachera, tamano: 26 }), -70) +
          rueda(
            4,
            156,
            (i) =>
              i % 2
                ? hojaLarga(170, '#5c8f3c', '#9cc06a')
                : en(0, 0, caja(84, 58, 10, '#fffaf0') + linea('M-26 -14H26M-26 4H26', '#d9a15c', 6)),
            -25,
          ) +
          en(
            0,
            0,
            forma(mancha(azar, 70, 62, 0.1, 9), '#f7dc8e') +
              picado(azar, 4, 40, 34, () => forma(mancha(azar, 13, 9, 0.2, 6), '#dd9a3c')),
          ) +
          [20, 140, 262].map((g) => en(Math.cos(g) * 84, Math.sin(g) * 84, aji(110, '#3f7d3a'), g)).join('') +
          picado(azar, 9, 180, 180, () => hojaDeCilantro(20)),
      ),
  }),

  'charola-brava': (azar) => {
    // The order matters: a filling's position is its column in the tray, and the last one,
    // arrachera, is also the one served on flour tortillas below.
    const rellenos = [pastor, suadero, cochinita, arrachera]
    // Twelve small tacos, built row by row into one string. It is prepared before the slate but
    // placed after it in the drawing, and only that place decides what covers what.
    const columnas = repetir(12, (i) => {
      // The remainder is 0 to 3 and the list has four entries, so `pastor` never really steps in;
      // the fallback satisfies the compiler, for which an indexed element may be undefined. A
      // shorter list would make it fill the empty column.
      const relleno = rellenos[i % 4] ?? pastor
      // Size 20 replaces each filling's own, so all columns have the same grain. At r = 82 that
      // makes 15 pieces, where the default size would crowd in 26. The dough test on column 3 has
      // to move if `rellenos` is reordered.
      const mini = taco(
        azar,
        82,
        i % 4 === 3 ? 'harina' : 'maiz',
        { ...relleno, tamano: 20 },
        cebollaYCilantro(azar, 32, 48, 5),
      )
      // The remainder gives the column and the quotient the row. For i = 6 that is column 2 and
      // row 1, so x = -216 + 288 = 72 and y = -164 + 150 = -14. Steps of 144 and 150 are less than
      // the 164 of a tortilla's width, so neighbours overlap and later ones lie on top. With four
      // columns the tilt alternates by column, the same in every row.
      return en(-216 + (i % 4) * 144, -164 + Math.floor(i / 4) * 150, mini, i % 2 ? 6 : -6)
    })
    // The garnishes come last because they sit at y = 222, over the lower edge of the bottom row,
    // which is centred on 136. The index turns them -20, 0 and 20 degrees, with the salsa in the
    // middle.
    return {
      fondo: nopal,
      dibujo:
        pizarra(612, 530, '#aeb4b5') +
        columnas +
        [-144, 0, 144]
          .map((x, i) => en(x, 222, i === 1 ? salsera(34, '#b5301f') : gajoDeLimon(32), i * 20 - 20))
          .join(''),
    }
  },
  'combo-de-mediodia': (azar) => {
    // Like the tray's tacos but larger, with r = 100 and size 18, which gives 27 pieces each. The
    // spread overrides `tamano` even for `cochinita`, which has its own.
    const mini = (relleno: Relleno) =>
      taco(azar, 100, 'maiz', { ...relleno, tamano: 18 }, cebollaYCilantro(azar, 38, 60, 7))
    // The plate is moved down and to the left to make room for the glass. Their centres are about
    // 356 apart and their radii add up to 246 + 104 = 350, so they clear each other by some 6
    // units; enlarging either needs a new position. The citrus slice is part of the glass's group
    // and moves with it.
    return {
      fondo: '#3f5f5c',
      dibujo:
        en(-40, 60, plato(246, rojo)) +
        en(-126, 4, mini(pastor), -14) +
        en(52, 4, mini(suadero), 14) +
        en(-38, 154, mini(cochinita), 86) +
        en(206, -198, vasoDesdeArriba(azar, 104, '#a81f3c') + en(44, -26, rodajaDeCitrico(34))),
    }
  },

  'churros-con-cajeta': (azar) => ({
    fondo: rosa,
    dibujo:
      papel(610, 500, '#fbf4e6', '#2f6f9f') +
      [-150, -84, -18, 48, 114]
        .map((y, i) => en(-44 + (i % 2) * 26, y, churro(azar, 410), -7 + i * 3))
        .join('') +
      en(196, 148, salsera(80, '#93501c', '#f3e6cf')),
  }),
  'flan-de-elote': (azar) => ({
    fondo: agave,
    dibujo:
      plato(296, verde) +
      forma(mancha(azar, 200, 190, 0.07, 11), '#b06a1e') +
      en(8, 20, disco(150, '#00000030')) +
      disco(150, '#eab04a') +
      en(
        0,
        -16,
        disco(132, '#f6cf74') + disco(122, '#8f4713') + forma(mancha(azar, 104, 98, 0.05, 10), '#a9591a'),
      ) +
      en(-44, -72, elipse(46, 16, '#ffffff', 'opacity=".5"'), -28) +
      en(0, -16, rueda(5, 30, () => grano(34, '#fbd860')) + en(0, 0, grano(30, '#f8c93d'))) +
      en(30, -60, hojaLarga(70, '#5c8f3c'), 50),
  }),
  'nieve-de-garrafa': (azar) => {
    // A scoop: shadow, body in `color`, and nine translucent flecks in the lighter `luz` that give
    // it an icy texture. It takes new values from `azar` on every call, so the three scoops do not
    // share an outline.
    const bola = (color: string, luz: string) =>
      en(5, 12, disco(96, '#00000030')) +
      forma(mancha(azar, 96, 94, 0.03, 16), color) +
      picado(azar, 9, 74, 74, () => forma(mancha(azar, 16, 7, 0.3, 7), luz, 'opacity=".7"'))
    // The upper scoops are 168 apart with a radius of 96, so they overlap, and the third is
    // painted over both. The leaf is added after the whole bowl, close to the point where the
    // three meet.
    return {
      fondo: maiz,
      dibujo:
        cazuela(
          244,
          disco(206, '#6d3018') +
            en(-82, -48, bola('#d2416a', '#f08fa8')) +
            en(86, -42, bola('#f7ead2', '#ffffff')) +
            en(0, 84, bola('#a9c75a', '#d6e6a0')),
          '#2f6f9f',
        ) + en(0, -6, hojaDeCilantro(40)),
    }
  },

  'agua-de-jamaica': (azar) => ({
    fondo: rosa,
    mesa: '#d08678',
    dibujo: bebida(
      en(34, -130, popote(120, '#fbf4e6')) +
        vaso(azar, { arriba: 116, abajo: 88, alto: 400, liquido: '#b3203f', fondo: '#74102c' }) +
        en(-104, -186, rodajaDeCitrico(48)),
    ),
  }),
  'agua-de-horchata': (azar) => ({
    fondo: '#c98a5e',
    mesa: '#a86b42',
    dibujo: bebida(
      en(30, -128, canela(130), 16) +
        vaso(azar, { arriba: 116, abajo: 88, alto: 400, liquido: '#f7ead2', fondo: '#e3cda4' }) +
        en(-10, -146, ajonjoli(azar, 16, 74, 12, '#a86b3a')),
    ),
  }),
  'cafe-de-olla': () => ({
    fondo: masa,
    mesa: '#cfae7d',
    dibujo: bebida(en(-14, 10, jarrito('#3a1a0c') + en(56, -92, canela(130), 24))),
  }),
  'refresco-de-vidrio': () => ({
    fondo: agave,
    mesa: '#43726e',
    dibujo: bebida(
      en(0, 0, botella({ vidrio: '#e5663a', etiqueta: '#fbf4e6', emblema: '#2f6f9f', tapa: '#d9dcdc' })),
    ),
  }),

  'margarita-de-tamarindo': (azar) => ({
    fondo: '#3f5f5c',
    mesa: '#2c4846',
    dibujo: bebida(
      en(
        0,
        -30,
        copa(azar, '#a9571f', '#fff6e2') +
          en(126, -150, rodajaDeCitrico(50)) +
          en(-60, -118, aji(110, '#b5301f'), -36),
      ),
    ),
  }),
  // The mug's handle sticks out to the right, and the shift of -20 brings the whole closer to the
  // middle. The lime is placed in the same group as the mug, near the left end of the rim, so it
  // follows that shift and the enlargement by `bebida`.
  michelada: (azar) => ({
    fondo: maiz,
    mesa: '#c4862b',
    dibujo: bebida(
      en(-20, 10, tarro(azar, '#c9621b', '#fff3d6', '#a8281a') + en(-108, -180, gajoDeLimon(56), -34)),
    ),
  }),
  'mezcal-con-naranja': (azar) => ({
    fondo: barro,
    mesa: '#9f4a32',
    dibujo:
      en(-96, 30, caballito(azar, '#f6ecc9'), 0, 1.9) +
      en(112, 150, rodajaDeCitrico(74, '#d9701c', '#f5a742')) +
      en(190, 178, rodajaDeCitrico(74, '#d9701c', '#f5a742')),
  }),
  'paloma-brava': (azar) => ({
    fondo: nopal,
    mesa: '#5f7d4f',
    dibujo: bebida(
      en(40, -126, popote(120, '#c8442b')) +
        vaso(azar, { arriba: 106, abajo: 96, alto: 380, liquido: '#f2a08a', escarcha: '#fffaf0' }) +
        en(-98, -182, rodajaDeCitrico(58, '#e07a4f', '#f08a78')),
    ),
  }),
}
