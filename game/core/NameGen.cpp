/*
 * Builds nicknames from patterns. A pattern is parsed into a tree of generators: sequences join
 * their parts, random nodes draw one part, literals hold text, and wrappers alter the text of the
 * part inside them. A call of toString() on the root walks down the tree and draws afresh, so one
 * tree can give many names. The parser keeps a stack of open brackets, and a closed group becomes
 * one part of the group around it. Nicknames pick one of several fixed patterns, build its tree
 * and shorten repeated letters at the end.
 */
#include "game/core/NameGen.h"

#include <algorithm>
#include <cctype>
#include <limits>
#include <map>
#include <random>
#include <stdexcept>

#include "engine/Random.h"
#include "game/core/Numbers.h"

namespace game {

namespace NameGen {

namespace {

// Within angle brackets a letter found here stands for its whole list, so "<v>" gives one of six
// vowels.
constexpr std::pair<char, std::string_view> kSyllables[] = {
    {'s',
     "ach adil aeth alor amar anth ard arim ash ath baer bal bren brin cael cor cyr dael dal dorn "
     "drim eld elin em enor er esh eth fael fen fin gal garn gil gor gwen hael ham hild ian il im "
     "ind ir ish ith jor kael kel kor kyn lael lan lin lor lys mael mar mer mir morn nael nar nim "
     "nor nyx oak om onn or orm oth ough paer pell quin rael ran rhys rill rin roth ryn sael sar "
     "skel sol syl tael tan ther thorn til tor tris tyr uin ul und ur ush uth vael val ven vor "
     "wen wil wyn yar yn yr zan zel zor"},
    {'v', "a e i o u y"},
    {'V', "a e i o u y ae ai au ay ea ee ei eu ey ia ie io oa oe oo ou"},
    {'c', "b c d f g h j k l m n p q r s t v w x y z"},
    {'B',
     "b bl br c ch cl cr d dr f fl fr g gh gl gr h j k kl kn kr l m n p ph pl pr r s sh sk sl sm "
     "st str t th tr v w wh"},
    {'C',
     "b ck d ff ft g k l lb ld lf lk ll lm lt m mb mp n nd ng nk nt p r rd rk rm rn rt s sh sk ss "
     "st t"},
    {'i',
     "barnacle blob blunder bobbin bonehead bother bubble bumble clam clod cod crumb dawdle "
     "dimwit doodle dope driftwood drizzle dud flounder fumble goof grump gull halibut lubber "
     "lump mackerel mope muddle muffle noodle numbskull oaf plank puddle quack sardine slouch "
     "slug snail snooze soggy sprat squid wobble wonk"},
    {'m',
     "angel baby blossom bluebell bunny button buttercup candy cherry cookie cuddle cupcake daisy "
     "darling dear dimple dove duckling fluffy ginger gummy honey jelly kitten lamb lovely muffin "
     "nugget peach pearl pebble pickle poppy precious pumpkin smoochie snuggle sparkle starlet "
     "sugar sunny sweet tulip"},
    {'M',
     "bean bell berry boo bun cake cheeks drop face heart hug kins kiss love lump mush nose paws "
     "pie puff toes tot wink"},
    {'D', "b bl br d dr f fl fr g gl gr h k kl m n p sn sp th w"},
    {'d',
     "adge alch amble arf elch elp epple erk ibble iddle iffle ig ilge imp ingle ip irp izzle "
     "obble odge offle olph omp onk oodle oop orf ubble uddle uffle ulge umph umple unk urp uzzle"}};

const std::vector<std::string>* syllables(char symbol) {
  // The lists are split once, at the first call, and the map then lives to the end of the program,
  // so the returned pointers stay valid.
  static const auto table = [] {
    std::map<char, std::vector<std::string>> lists;
    for (auto [letter, words] : kSyllables) lists[letter] = UtilManager::tokenize(words, " ");
    return lists;
  }();
  auto found = table.find(symbol);
  return found == table.end() ? nullptr : &found->second;
}

// Names have a generator of their own: they must not disturb the order of the game's other draws.
double uniform() {
  static std::mt19937 random{std::random_device{}()};
  const uint64_t low = random(), high = random();
  // Two 32-bit draws make a 64-bit number, scaled to the range from 0 to 1. Rounding to double can
  // reach 1 itself, and Random::toString() still lands on its last part then.
  return static_cast<double>(high << 32 | low) / 0x1p64;
}

template <class T>
Generator::Part wrap(Generator::Part part) {
  return std::make_unique<T>(std::move(part));
}

// What stands between two brackets.
struct Group {
  // True for round brackets, where letters stand for themselves.
  bool literal;
  Generator::Parts alternatives;
  std::string modifiers;  // waiting for the next element, the nearest one innermost

  // A bar closes one alternative and opens the next. If nothing came before it, the empty
  // alternative on its left is created too, so "(|go)" gives either nothing or "go".
  void split() {
    if (alternatives.empty()) alternatives.push_back(std::make_unique<Sequence>());
    alternatives.push_back(std::make_unique<Sequence>());
  }

  void add(Generator::Part part) {
    // The last modifier wraps first: with "!~" a drawn "ck" is reversed to "kc" and then
    // capitalized to "Kc".
    for (; !modifiers.empty(); modifiers.pop_back())
      part = modifiers.back() == '!' ? wrap<Capitalizer>(std::move(part)) : wrap<Reverser>(std::move(part));
    if (alternatives.empty()) alternatives.push_back(std::make_unique<Sequence>());
    alternatives.back()->add(std::move(part));
  }

  // A letter becomes a choice: among its syllables in angle brackets, or of the one letter itself.
  // A symbol without a list is kept as plain text, not refused.
  void add(char letter) {
    auto choice = std::make_unique<Random>();
    const std::vector<std::string>* words = literal ? nullptr : syllables(letter);
    if (words)
      for (const std::string& word : *words) choice->add(std::make_unique<Literal>(word));
    else
      choice->add(std::make_unique<Literal>(std::string(1, letter)));
    add(std::move(choice));
  }

  // Moves the parts out of the group, so it is called once, as the group closes. Empty brackets
  // give empty text, a lone alternative is passed on as it is, and two or more become a choice.
  Generator::Part produce() {
    if (alternatives.empty()) return std::make_unique<Literal>("");
    if (alternatives.size() == 1) return std::move(alternatives.front());
    return std::make_unique<Random>(std::move(alternatives));
  }
};

Generator::Part parse(std::string_view pattern) {
  std::vector<Group> open;
  // The bottom group stands for the pattern outside brackets, where letters are symbols too.
  open.push_back({false, {}, {}});
  for (char letter : pattern) {
    Group& group = open.back();
    if (letter == '<' || letter == '(') {
      open.push_back({letter == '(', {}, {}});
    } else if (letter == ')' || letter == '>') {
      // The bottom group must stay: without this check a stray ">" would pop it and leave
      // open.back() without a group.
      if (open.size() == 1) throw std::invalid_argument("Unbalanced brackets");
      if (group.literal != (letter == ')'))
        throw std::invalid_argument(letter == ')' ? "Unexpected ')' in pattern"
                                                  : "Unexpected '>' in pattern");
      // The product is taken before the pop, since `group` refers to the element that goes.
      // Modifiers that waited in front of the bracket then apply to the whole product.
      Generator::Part product = group.produce();
      open.pop_back();
      open.back().add(std::move(product));
    } else if (letter == '|') {
      group.split();
    } else if (!group.literal && (letter == '!' || letter == '~')) {
      group.modifiers += letter;
    } else {
      group.add(letter);
    }
  }
  if (open.size() > 1) throw std::invalid_argument("Missing closing bracket");
  return open.back().produce();
}

}  // namespace

Generator::Generator(std::string_view pattern, bool collapse) {
  Part whole = parse(pattern);
  // Collapsing wraps the whole name, so runs that arise where two syllables meet are shortened as
  // well.
  add(collapse ? wrap<Collapser>(std::move(whole)) : std::move(whole));
}

uint64_t Generator::combinations() const {
  uint64_t product = 1;
  // Independent choices multiply: "(a|b)(c|d)" has 2 * 2 = 4 names. An empty sequence counts as
  // one, the empty name.
  for (const Part& part : parts_) product *= part->combinations();
  return product;
}

uint64_t Generator::min() const {
  uint64_t sum = 0;
  for (const Part& part : parts_) sum += part->min();
  return sum;
}

uint64_t Generator::max() const {
  uint64_t sum = 0;
  for (const Part& part : parts_) sum += part->max();
  return sum;
}

std::string Generator::toString() const {
  std::string text;
  for (const Part& part : parts_) text += part->toString();
  return text;
}

uint64_t Random::combinations() const {
  uint64_t sum = 0;
  // Alternatives add up, and equal ones count separately: "(a|a)" gives 2.
  for (const Part& part : parts_) sum += part->combinations();
  return std::max<uint64_t>(sum, 1);
}

uint64_t Random::min() const {
  uint64_t shortest = std::numeric_limits<uint64_t>::max();
  for (const Part& part : parts_) shortest = std::min(shortest, part->min());
  return shortest;
}

uint64_t Random::max() const {
  uint64_t longest = 0;
  for (const Part& part : parts_) longest = std::max(longest, part->max());
  return longest;
}

// The first and the last come half as often as those between; the patterns count on it.
std::string Random::toString() const {
  if (parts_.empty()) return {};
  // With three parts the value runs from 0.5 to 2.5 and is cut to a whole number: a draw below
  // 0.25 gives part 0, one from 0.25 to below 0.75 part 1, the rest part 2.
  return parts_[static_cast<size_t>(uniform() * static_cast<double>(parts_.size() - 1) + 0.5)]->toString();
}

std::string Reverser::toString() const {
  std::string text = Generator::toString();
  std::reverse(text.begin(), text.end());
  return text;
}

std::string Capitalizer::toString() const {
  std::string text = Generator::toString();
  if (!text.empty()) text[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(text[0])));
  return text;
}

std::string Collapser::toString() const {
  constexpr std::string_view kNeverTwice = "ahijquvwxy";
  std::string kept;
  int run = 0;
  char before = 0;
  for (char letter : Generator::toString()) {
    run = letter == before ? run + 1 : 1;
    before = letter;
    // A run counts dropped letters as well. Letters of the list are kept once, others twice:
    // "aaron" becomes "aron", "ballly" becomes "bally".
    if (run <= (kNeverTwice.find(letter) == std::string_view::npos ? 2 : 1)) kept += letter;
  }
  return kept;
}

}  // namespace NameGen

namespace {

// Alternatives that stand twice, or for nothing, are there for the odds.
constexpr std::string_view kNickNames[] = {
    "(bil|bal|ban|hil|ham|hal|hol|hob|wil|me|or|ol|od|gor|for|fos|tol|ar|fin|ere|leo|vi|bi|bren|"
    "thor)(|go|orbis|apol|adur|mos|ri|i|na|ole|n)(|tur|axia|and|bo|gil|bin|bras|las|mac|grim|"
    "wise|l|lo|fo|co|ra|via|da|ne|ta|y|wen|thiel|phin|dir|dor|tor|rod|on|rdo|dis)",
    "(|(<B>|s|h|ty|ph|r))(i|ae|ya|ae|eu|ia|i|eo|ai|a)(lo|la|sri|da|dai|the|sty|lae|due|li|lly|ri|"
    "na|ral|sur|rith)(|(su|nu|sti|llo|ria|))(|(n|ra|p|m|lis|cal|deu|dil|suir|phos|ru|dru|rin|"
    "raap|rgue))",
    "(cham|chan|jisk|lis|frich|isk|lass|mind|sond|sund|ass|chad|lirt|und|mar|lis|il|<BVC>)(jask|"
    "ast|ista|adar|irra|im|ossa|assa|osia|ilsa|<vCv>)(|(an|ya|la|sta|sda|sya|st|nya))",
    "(ch|ch't|sh|cal|val|ell|har|shar|shal|rel|laen|ral|jh't|alr|ch|ch't|av)(|(is|al|ow|ish|ul|"
    "el|ar|iel))(aren|aeish|aith|even|adur|ulash|alith|atar|aia|erin|aera|ael|ira|iel|ahur|ishul)",
    "(ethr|qil|mal|er|eal|far|fil|fir|ing|ind|il|lam|quel|quar|quan|qar|pal|mal|yar|um|ard|enn|"
    "ey)(|(<vc>|on|us|un|ar|as|en|ir|ur|at|ol|al|an))(uard|wen|arn|on|il|ie|on|iel|rion|rian|an|"
    "ista|rion|rian|cil|mol|yon)",
    "(taith|kach|chak|kank|kjar|rak|kan|kaj|tach|rskal|kjol|jok|jor|jad|kot|kon|knir|kror|kol|"
    "tul|rhaok|rhak|krol|jan|kag|ryr)(<vc>|in|or|an|ar|och|un|mar|yk|ja|arn|ir|ros|ror)(|(mund|"
    "ard|arn|karr|chim|kos|rir|arl|kni|var|an|in|ir|a|i|as))",
    "(aj|ch|etz|etzl|tz|kal|gahn|kab|aj|izl|ts|jaj|lan|kach|chaj|qaq|jol|ix|az|biq|nam)(|(<vc>|"
    "aw|al|yes|il|ay|en|tom||oj|im|ol|aj|an|as))(aj|am|al|aqa|ende|elja|ich|ak|ix|in|ak|al|il|ek|"
    "ij|os|al|im)",
    "(yi|shu|a|be|na|chi|cha|cho|ksa|yi|shu)(th|dd|jj|sh|rr|mk|n|rk|y|jj|th)(us|ash|eni|akra|nai|"
    "ral|ect|are|el|urru|aja|al|uz|ict|arja|ichi|ural|iru|aki|esh)",
    "(syth|sith|srr|sen|yth|ssen|then|fen|ssth|kel|syn|est|bess|inth|nen|tin|cor|sv|iss|ith|sen|"
    "slar|ssil|sthen|svis|s|ss|s|ss)(|(tys|eus|yn|of|es|en|ath|elth|al|ell|ka|ith|yrrl|is|isl|yr|"
    "ast|iy))(us|yn|en|ens|ra|rg|le|en|ith|ast|zon|in|yn|ys)"};

}  // namespace

std::string UtilManager::randNickNameString() {
  int kind = Random::range(1, static_cast<int>(std::size(kNickNames)));
  // `kind` starts at 1, the array at 0. The tree is built anew for each name and thrown away.
  return NameGen::Generator(kNickNames[kind - 1], true).toString();
}

}  // namespace game
